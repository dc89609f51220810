import { HttpClient } from '@/session/request'
import type { UserInfo } from '@/session/store'
import { path } from './parameters'
import type { Fields, Id, Paging } from './parameters'

export const getUserInfo = () => HttpClient.get<UserInfo>('user/info')

/** A further question about the person, as the operators put it. The value is a text; of a choice, its place. */
export interface ExtendField {
  field: string
  title: string
  type: string
  /** What to write there. */
  msg?: string
  is_require?: number
  value: string
  content?: string[]
}

/** Saves the fields that are given. */
export const editAvatar = (profile: { avatar?: string, nickname?: string, user_desc?: string, extend_info?: ExtendField[] }) =>
  HttpClient.post('user/info/edit', profile)

/** All accounts with the person's phone number. */
export const userAcc = () => HttpClient.get<UserInfo[]>('user/accounts')

export const getProfileTagEdit = (query: Fields = {}) => HttpClient.get('user/profile/tag/edit', query)
export const saveProfileTags = (tags: Fields) => HttpClient.post('user/profile/tag/save', tags)

export interface FollowPage {
  list: { id: Id, follower?: Fields, followed?: Fields }[]
  count: number
  /** How many began to follow since the person looked last, and when the last one did. */
  notice_count: number
  notice_last_date: string
}

/** Whom the person follows (0), who follows the person (1), or who began to (2). With `is_read` they count as seen from then on. */
export const followlst = (query: Paging & { action: 0 | 1 | 2, search?: string, is_read?: 1, group_id?: Id }) => HttpClient.get<FollowPage>('user/follow/lst', query)
/** 0 follows, 1 no longer. */
export const followUser = (uid: Id, body: { action: 0 | 1 }) => HttpClient.post(path`user/follow/${uid}`, body)
