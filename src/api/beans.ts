import { HttpClient } from '@/session/request'
import { forMembers, path } from './parameters'
import type { Id, Paging } from './parameters'

/** What a person owns of the app's own currency. */
export interface BeansRecord {
  beans: number
  prediction_power: number
  can_quote: boolean
}

export interface RechargeOfferRecord {
  /** How many beans a yuan buys. */
  per_yuan: number
  /** In yuan. */
  amounts: number[]
  alipay_enabled: boolean
  wechat_enabled: boolean
}

export type PayChannel = 'alipay' | 'wechat'

/** An order that waits for its money, with what the provider wants to know. */
export interface RechargePaymentRecord {
  type: 'alipayApp' | 'weixinApp'
  order_no: string
  /** For Alipay. */
  orderInfo?: string
  /** For WeChat. */
  config?: object
}

export interface RechargeOrderRecord {
  /** Begins with RCB, which tells it from the orders of the mall. */
  order_no: string
  amount_yuan: number
  beans_amount: number
  pay_channel: PayChannel
  status: 'pending' | 'success'
  created_at: string
  pay_time: string
  trade_no: string
}

/** Why the balance changed. */
export interface BeansLogRecord {
  id: number
  /** 发起预测, 参与预测. */
  tag: string
  title: string
  predict_text: string
  delta: number
  result_text: string
  created_at: string
}

export const getUserComputeBeans = () => HttpClient.get<BeansRecord>('viz/user/compute-beans', {}, forMembers)
export const getComputeBeansLogs = (paging: Paging) => HttpClient.get<{ list: BeansLogRecord[] }>('viz/user/compute-beans/logs', paging, forMembers)

export const getComputeBeansRechargeConfig = () => HttpClient.get<RechargeOfferRecord>('viz/user/compute-beans/config', {}, forMembers)
export const createComputeBeansRechargeOrder = (order: { amount_yuan: number, pay_channel: PayChannel, pay_scene: 'app' }) =>
  HttpClient.post<RechargePaymentRecord>('viz/user/compute-beans/recharge-orders', order, forMembers)
export const getComputeBeansRechargeOrders = (paging: Paging) => HttpClient.get<{ list: RechargeOrderRecord[] }>('viz/user/compute-beans/recharge-orders', paging, forMembers)
export const getComputeBeansRechargeOrderDetail = (orderNo: Id) =>
  HttpClient.get<RechargeOrderRecord>(path`viz/user/compute-beans/recharge-orders/by-order-no/${orderNo}`, {}, forMembers)
