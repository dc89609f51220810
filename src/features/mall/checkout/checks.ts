import type { OrderConfirmResponse } from '@/api/orders'
import { isMobileValue } from '@/api/mobile'
import { faultOf } from './merchantForm'
import type { FormItem } from './merchantForm'

/** All that somebody has chosen and typed before they order. */
export interface Draft {
  way: string
  preview: Pick<OrderConfirmResponse, 'status' | 'order_model' | 'order_type' | 'order'>
  /** The presale's terms are ticked. */
  isAgreed: boolean
  contact: { real_name: string, phone: string }
  form: readonly FormItem[]
  /** A remark for each shop. */
  remarks: Record<string, string>
}

export const isPickedUp = ({ order }: Pick<OrderConfirmResponse, 'order'>) => order.some(shop => shop.order.isTake === 1)

/** Part of the price is paid later: the first line says it for all. */
const isDeposit = ({ order }: Pick<OrderConfirmResponse, 'order'>) => order[0]?.list[0]?.productPresell?.presell_type === 2

/** What keeps an order from being sent: the first that holds is said, and nothing goes out. */
const checks: ((draft: Draft) => string | false | undefined)[] = [
  ({ way }) => !way && '请选择支付方式',
  ({ preview }) => preview.status === 'noAddress' && '请选择收货地址',
  ({ preview }) => preview.status !== 'finish' && preview.order_model === 0 && '收货地址不在配送区域',
  ({ preview }) => preview.status === 'noDeliver' && '暂不发货',
  ({ preview, isAgreed }) => preview.order_type === 2 && !isAgreed && isDeposit(preview) && '请阅读并勾选协议，否则无法进行操作',
  ({ preview, contact }) => isPickedUp(preview) && contactFault(contact),
  ({ form }) => form.map(faultOf).find(Boolean),
  // Shops are known by numbers, so the first remark is that of the lowest.
  ({ remarks }) => hasEmoji(Object.values(remarks)[0] ?? '') && '备注不允许输入表情！',
]

function contactFault({ real_name, phone }: Draft['contact']) {
  if (!real_name) return '请填写收货人姓名'
  if (!phone) return '请填写收货人电话'
  return !isMobileValue(phone) && '收货人电话格式不正确'
}

const hasEmoji = (text: string) => /\p{Extended_Pictographic}|\p{Regional_Indicator}/u.test(text)

export function whyNot(draft: Draft) {
  for (const check of checks) {
    const words = check(draft)
    if (words) return words
  }
}
