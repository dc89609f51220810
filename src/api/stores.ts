import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Fields, Id, Paging } from './parameters'

export const getStoreDetail = (storeId: Id) => HttpClient.get(path`store/detail/${storeId}`, {}, { noAuth: true })
export const getStoreGoods = (storeId: Id, query: Fields) => HttpClient.get(path`store/goods/${storeId}`, query, { noAuth: true })
export const followStore = (storeId: Id) => HttpClient.post(path`store/follow/${storeId}`)
export const unfollowStore = (storeId: Id) => HttpClient.post(path`store/unfollow/${storeId}`)

// Becoming a merchant

export const getStoreTypeApi = () => HttpClient.get('store/type/lst', {}, { noAuth: true })
export const merClassifly = () => HttpClient.get('store/category/lst', {}, { noAuth: true })

/** Where an application to sell here stands: 1 is approved. */
export interface StoreApplication {
  status: number
  mer_id: number
  mer_intention_id: number
}

/** The person's own applications, the newest first. */
export const getApplicationRecordList = (query: Paging) => HttpClient.get<{ list: StoreApplication[] }>('store/application/lst', query)

/** One of these applications. */
export const getGoodsDetails = (applicationId: Id) => HttpClient.get(path`store/application/detail/${applicationId}`)

/** Applies for a store. */
export const create = (application: Fields) => HttpClient.post('store/application/create', application)

/** Hands an application in again, corrected. */
export const updateGoodsRecord = (applicationId: Id, application: Fields) =>
  HttpClient.post(path`store/application/update/${applicationId}`, application)
