import { HttpClient } from '@/session/request'

/** How many of the person's orders wait for what. */
export interface OrderStatusCounts {
  noPay: number
  noPostage: number
  noDeliver: number
  noComment: number
  refund: number
}

export const orderData = () => HttpClient.get<OrderStatusCounts>('order/counts')
