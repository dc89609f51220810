import type { OrderConfirmResponse } from '@/api/orders'
import { isMobileValue } from '@/api/mobile'
import { missingOrWrong } from '@/screen/missingOrWrong'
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

/** What keeps an order from being sent, where it stands on the page. The first is said, and nothing goes out. */
export const findFaults = ({ way, preview, isAgreed, contact, form, remarks }: Draft) => ({
  way: way ? '' : '请选择支付方式',
  address: addressFault(preview),
  isAgreed: preview.order_type === 2 && !isAgreed && isDeposit(preview) ? '请阅读并勾选协议，否则无法进行操作' : '',
  ...isPickedUp(preview) && {
    real_name: contact.real_name ? '' : '请填写收货人姓名',
    phone: missingOrWrong(contact.phone, isMobileValue, '请填写收货人电话', '收货人电话格式不正确'),
  },
  answers: form.map(faultOf).find(Boolean) ?? '',
  // Shops are known by numbers, so the first remark is that of the lowest.
  remarks: hasEmoji(Object.values(remarks)[0] ?? '') ? '备注不允许输入表情！' : '',
})

function addressFault({ status, order_model }: Draft['preview']) {
  if (status === 'noAddress') return '请选择收货地址'
  if (status !== 'finish' && order_model === 0) return '收货地址不在配送区域'
  return status === 'noDeliver' ? '暂不发货' : ''
}

const hasEmoji = (text: string) => /\p{Extended_Pictographic}|\p{Regional_Indicator}/u.test(text)
