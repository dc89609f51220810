import { withReadBack } from '@/session/lostReply'
import { HttpClient } from '@/session/request'
import { getOrderDetail } from './orders'
import { path } from './parameters'
import type { Id, Paging, Rows } from './parameters'

/** All, good, medium and bad reviews. */
export type ReviewKind = 'count' | 'best' | 'middle' | 'negative'

export interface GoodsReview {
  reply_id: number
  nickname: string
  avatar: string
  /** 0 to 5. */
  star: number
  comment: string
  pics: string[]
  /** The purchased variant. */
  sku: string
  create_time: string
  /** Reply by the shop. */
  merchant_reply_content?: string
}

export interface ReviewSummary {
  /** Average rating in percent of five stars, such as 96%. */
  star: string
  /** Share of good reviews, such as 98%. */
  rate: string
  stat?: Partial<Record<ReviewKind, number>>
}

export interface ReviewPage extends ReviewSummary, Rows<GoodsReview> {}

export const getGoodsReviews = (productId: Id, query: Paging & { type: ReviewKind }) =>
  HttpClient.get<ReviewPage>(path`product/reply/${productId}`, query, { noAuth: true })

interface NewReview {
  /** Scores from 0 to 5. */
  product_score: number
  service_score: number
  postage_score: number
  comment: string
  pics: string[]
  /** 1: hides the user's name. */
  is_anonymous: 0 | 1
}

/** Each order line can be reviewed once. */
export const reviewGoods = (orderId: Id, lineId: number, review: NewReview) =>
  withReadBack(HttpClient.post(path`reply/${lineId}`, review), async () =>
    (await getOrderDetail(orderId)).data.orderProduct.find(
      ({ order_product_id, is_reply }) => order_product_id === lineId && is_reply,
    ),
  )
