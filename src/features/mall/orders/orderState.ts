import type { OrderEntry, PresellOrder } from '@/api/orders'

const states = ['待付款', '待发货', '待收货', '待评价', '已完成', '已关闭']

/** How the second part of a presale stands. */
export const presaleStates = ['未开始', '等待买家付尾款', '交易已关闭']

export const owesBalance = (presale?: PresellOrder) => presale !== undefined && !presale.paid

/** What an order waits for. A presale waits for its second part before anything is sent. */
export const stateText = ({ status, presellOrder }: Pick<OrderEntry, 'status' | 'presellOrder'>) =>
  status === 1 && owesBalance(presellOrder) ? presaleStates[presellOrder!.activeStatus]! : states[status]!
