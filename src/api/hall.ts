import { HttpClient } from '@/session/request'
import type { Id, List, Paging, EmbeddedUser } from './parameters'
import type { CardLine, SupplyCardType, SupplyGoodsFacts } from './supply'

export type HallType = SupplyCardType | 'all'

export interface HallStatsRecord {
  /** Number of users who have contacted the publisher. */
  response_count: number
  quote_count: number
  view_count: number
}

export interface HallPublisherRecord {
  subject_type: 'enterprise' | 'personal'
  name: string
  avatar: string
  tags: string[]
  industry: string
  location: string
}

/** A card in the order hall. Its publisher and the viewer may have no common group. */
export interface HallCardRecord {
  card_id: number
  card_type: SupplyCardType
  status: 'active'
  expires_at: string
  latest_published_at: string
  card: {
    title: string
    category: string
    model: string
    description: string
    quantity: string
    highlights: CardLine[]
  }
  /** Only for users who may contact the publisher, and for the publisher. @also user_id uid publisher.user_id publisher.uid */
  publisher_uid?: Id
  publisher: HallPublisherRecord
  stats: HallStatsRecord
  can_view_detail: boolean
  /**
   * Only `true` and 1 count as true.
   * @value false yes on
   */
  can_contact: boolean
}

export interface HallPageRecord extends List<HallCardRecord> {
  /** @also . * @required 订单大厅列表数据格式异常 */
  list: HallCardRecord[]
  /** Some servers send `null` for 0. */
  category_counts: Record<HallType, number | null>
}

interface HallGoodsRecord extends SupplyGoodsFacts {
  title?: string
  /** @also price */
  budget?: string
  /** @also exchange_time delivery_type */
  delivery_date?: string
}

export interface HallDetailRecord extends Omit<HallCardRecord, 'card' | 'can_view_detail' | 'publisher'> {
  card: HallGoodsRecord
  /** Contains `uid` and `phone` only for users who may contact the publisher. */
  publisher: HallPublisherRecord & { main_business: string; uid?: Id; phone?: string }
}

export interface HallQuoteRecord {
  id: number
  user: EmbeddedUser
  price: string
  quantity: string
  exchange_time: string
  remark: string
}

interface HallQuotePage extends List<HallQuoteRecord> {
  /** @also . * @required 报价列表数据格式异常 */
  list: HallQuoteRecord[]
  /**
   * Only `true` and 1 count as true.
   * @value false yes on
   */
  can_view_price: boolean
}

const HALL_PATH = 'chat/group/supply/v2/order-hall'

export const getOrderHallListApi = (query: Paging & { type: HallType; keyword: string }) =>
  HttpClient.get<HallPageRecord>(`${HALL_PATH}/list`, query, { noAuth: true })
export const getOrderHallDetailApi = (cardId: Id) =>
  HttpClient.get<HallDetailRecord>(`${HALL_PATH}/detail`, { card_id: cardId }, { noAuth: true })

/**
 * Records that the user contacts the publisher. Only the first contact counts as a response, so repeating the request
 * does no harm, and a lost reply is an ordinary failure (`changes: false`).
 */
export const recordOrderHallContactApi = (cardId: Id) =>
  HttpClient.post<{ response_created: boolean; stats: HallStatsRecord }>(
    `${HALL_PATH}/contact/record`,
    { card_id: cardId },
    { redirectToLogin: true, changes: false },
  )

export const getOrderHallQuoteListApi = (query: Paging & { card_id: Id }) =>
  HttpClient.get<HallQuotePage>(`${HALL_PATH}/quote/list`, query, { redirectToLogin: true })
export const createOrderHallQuoteApi = (
  quote: { card_id: Id; price: string; quantity: string; exchange_time: string; remark: string },
  operation_id: string,
) => HttpClient.post(`${HALL_PATH}/quote/create`, { ...quote, operation_id }, { redirectToLogin: true })
