import { isMobileValue } from '@/api/mobile'
import type { OrderConfirmResponse } from '@/api/orders'
import { PRESALE } from '@/domain/orders/orderLine'
import { getRequiredFieldError } from '@/screen/getRequiredFieldError'
import { hasDeposit } from '../goods/sale'
import { getItemError } from './merchantForm'
import type { FormItem } from './merchantForm'

/** Everything that the user has selected and typed for the order. */
export interface CheckoutInput {
  paymentMethod: string
  preview: Pick<OrderConfirmResponse, 'status' | 'order_model' | 'order_type' | 'order'>
  /** The user has accepted the terms of the presale. */
  isAgreed: boolean
  contact: { real_name: string; phone: string }
  form: readonly FormItem[]
  /** Remarks by the shop's id. */
  remarks: Record<string, string>
}

export const hasPickup = ({ order }: Pick<OrderConfirmResponse, 'order'>) => order.some(shop => shop.order.isTake === 1)

/**
 * Whether the buyer has to accept terms: those of a presale with a deposit. All products of an order are paid the same
 * way, so the first one is enough.
 */
export const hasTerms = ({ order_type, order }: Pick<OrderConfirmResponse, 'order_type' | 'order'>) =>
  order_type === PRESALE && hasDeposit(order[0]?.list[0]?.productPresell)

/** Error texts in the order of the page. The first one is shown, and the order isn't sent. */
export const getCheckoutErrors = ({ paymentMethod, preview, isAgreed, contact, form, remarks }: CheckoutInput) => ({
  paymentMethod: paymentMethod ? '' : '请选择支付方式',
  address: getAddressError(preview),
  isAgreed: hasTerms(preview) && !isAgreed ? '请阅读并勾选协议，否则无法进行操作' : '',
  ...(hasPickup(preview) && {
    real_name: contact.real_name ? '' : '请填写收货人姓名',
    phone: getRequiredFieldError(contact.phone, isMobileValue, '请填写收货人电话', '收货人电话格式不正确'),
  }),
  // The answers to the shop's own form.
  answers: form.map(getItemError).find(Boolean) ?? '',
  // Only one remark is checked: that for the shop with the lowest id, because numeric keys are sorted.
  remarks: hasEmoji(Object.values(remarks)[0] ?? '') ? '备注不允许输入表情！' : '',
})

function getAddressError({ status, order_model }: CheckoutInput['preview']) {
  if (status === 'noAddress') return '请选择收货地址'
  const canBePlaced = status === 'finish'
  const isSentByExpress = order_model === 0
  if (!canBePlaced && isSentByExpress) return '收货地址不在配送区域'
  return status === 'noDeliver' ? '暂不发货' : ''
}

const hasEmoji = (text: string) => /\p{Extended_Pictographic}|\p{Regional_Indicator}/u.test(text)
