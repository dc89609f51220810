import { change } from '@/session/change'
import { HttpClient } from '@/session/request'
import { getOrderDetail } from './orders'
import { path } from './parameters'
import type { Id, Paging, Rows } from './parameters'

/** Of all, the good ones, the middling and the bad. */
export type ReviewKind = 'count' | 'best' | 'middle' | 'negative'

export interface GoodsReview {
  reply_id: number
  nickname: string
  avatar: string
  /** Of five. */
  star: number
  comment: string
  pics: string[]
  /** The variant that was bought. */
  sku: string
  create_time: string
  /** What the shop answered. */
  merchant_reply_content?: string
}

export interface ReviewSummary {
  /** How much of the five stars is filled, like 96%. */
  star: string
  /** The share of good ones, like 98%. */
  rate: string
  stat?: Partial<Record<ReviewKind, number>>
}

export interface ReviewPage extends ReviewSummary, Rows<GoodsReview> {}

export const getGoodsReviews = (productId: Id, query: Paging & { type: ReviewKind }) =>
  HttpClient.get<ReviewPage>(path`product/reply/${productId}`, query, { noAuth: true })

interface NewReview {
  /** Of five, each. */
  product_score: number
  service_score: number
  postage_score: number
  comment: string
  pics: string[]
  /** 1 hides the name. */
  is_anonymous: 0 | 1
}

/** Once for each line of an order. */
export const reviewGoods = (orderId: Id, lineId: number, review: NewReview) => change(HttpClient.post(path`reply/${lineId}`, review), async () =>
  (await getOrderDetail(orderId)).data.orderProduct.find(({ order_product_id, is_reply }) => order_product_id === lineId && is_reply))
