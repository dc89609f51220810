import { HttpClient } from '@/session/request'
import type { PaymentStart } from './orders'

/** An amount that can be put on the balance, in yuan, with what is given on top. */
export interface RechargeOption {
  id: number
  data: { price: string, give: string }
}

export interface RechargeOffer {
  recharge_quota: RechargeOption[]
  recharge_attention: string[]
}

export const getRechargeOffer = () => HttpClient.get<RechargeOffer>('user/recharge/index')

/** One of the offered amounts, or one of the person's own with `rechar_id` 0. */
export const recharge = (order: { rechar_id: number, price: string, type: string }) => HttpClient.post<PaymentStart>('user/recharge', order)
export const getRechargeResult = (orderId: number) => HttpClient.get<{ paid: 0 | 1 }>(`user/recharge/result/${orderId}`)

/** Moves earned commission to the balance; the same `operation_id` moves it once. */
export const transferCommission = (transfer: { brokerage: string, operation_id: string }) => HttpClient.post('user/brokerage/transfer', transfer)
