import type { OrderConfirmResponse } from '@/api/orders'

/** How an order arrives that isn't picked up. `order_model` 0: by express, others: without a parcel. */
export const getDeliveryName = ({ order_model }: Pick<OrderConfirmResponse, 'order_model'>) =>
  order_model === 0 ? '快递配送' : '虚拟发货'
