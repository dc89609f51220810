import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Id, Paging } from './parameters'

// What people have collected of the second-hand market

export interface CollectedListing {
  id: number
  main_img: string
  title: string
  price: number | string
}

/** Of a want-to-buy or a second-hand listing; the record stands under its own name. */
export interface CollectedListingEntry {
  wanttoBuy?: CollectedListing
  product?: CollectedListing
}

export type ListingKind = 'wanttoBuy' | 'product'

export const collectGoodsList = (query: Paging & { type: ListingKind }) =>
  HttpClient.get<{ list: CollectedListingEntry[], count: number }>('second/hand/my/collect/lst', query)

export const delBuyOrGoods = (type: ListingKind, ids: Id[]) => HttpClient.post('second/hand/my/collect/batch_del', { type, ids })

// Comments on listings. `typ` 0 is goods on offer, 1 a purchase request; as `pk_type` they are 1 and 2.

/** Where a comment stands: `parent_id` is the one at the head of its thread. */
export const replyComment = (commentId: Id, listing: { pk_id: Id, pk_type: 1 | 2 }) =>
  HttpClient.get<{ parent_id: Id }>(path`second/hand/comment/current/page/${commentId}`, listing)

/** A new thread has the `comment_id` 0. */
export const sendComment = (listingId: Id, comment: { typ: 0 | 1, comment_id: Id, content: string, reply_uid?: Id }) =>
  HttpClient.post(path`second/hand/comment/add/${listingId}`, comment)

/** Likes a comment (1), or no longer (0). */
export const commentLike = (commentId: Id, like: { typ: 0 | 1, pk_type: 0 }) => HttpClient.post(path`like/add/${commentId}`, like)
