import { HttpClient } from '@/session/request'
import type { PaymentStart } from './orders'
import { path } from './parameters'
import type { Id } from './parameters'

interface MemberRight {
  id: number
  pic: string
  name: string
  link: string
}

export interface SvipPlan {
  group_data_id: number
  /** Yuan. `cost_price` is the original price. */
  value: { svip_name: string; price: number | string; cost_price: number | string }
}

export interface VipOffer {
  memberRights: MemberRight[]
  memberType: SvipPlan[]
  /** 1: a free trial is available. */
  svip_type: number
}

export const getVipOffer = () => HttpClient.get<VipOffer>('svip/info', {}, { noAuth: true })

/**
 * Refused if the price has changed. An unpaid order does no harm, so a lost reply is an ordinary failure
 * (`changes: false`).
 */
export const createVipOrder = (plan: { group_data_id: number; price: number | string }) =>
  HttpClient.post<{ order_id: number }>('svip/order/create', plan, { changes: false })
export const payVipOrder = (orderId: Id, payType: string) =>
  HttpClient.post<PaymentStart>(path`svip/order/pay/${orderId}`, { pay_type: payType })
export const getVipOrder = (orderId: Id) => HttpClient.get<{ paid: 0 | 1 }>(path`svip/order/detail/${orderId}`)
