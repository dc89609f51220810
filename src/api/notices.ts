import { HttpClient } from '@/session/request'
import type { NoticeCountData } from '@/session/store'
import { path } from './parameters'
import type { Fields, Id } from './parameters'

/** 1: everything, 2: the interactions, 5: one private or merchant chat, 6: one group. */
export type NoticeReadAction =
  | { action: 1 | 2 }
  | { action: 5, service_user_id: Id }
  | { action: 6, group_id: Id }

export const getNoticeListCount = () => HttpClient.get<NoticeCountData>('user/notice/count')
export const getNoticeList = (query: Fields) => HttpClient.get('user/notice/lst', query)

/** The id is 0 where the action names no single notice. */
export const readNotice = (noticeId: Id, action: NoticeReadAction) => HttpClient.post(path`user/notice/read/${noticeId}`, action)
export const deleteNotice = (noticeId: Id) => HttpClient.delete(path`user/notice/delete/${noticeId}`)

/** All received quotes count as read. */
export const readSupplyQuoteNotice = () => HttpClient.post('user/notice/supply-quote/read')
