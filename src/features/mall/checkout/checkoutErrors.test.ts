import { expect, test } from 'vitest'
import type { PreviewLine, PreviewShop } from '@/api/orders'
import { getCheckoutErrors } from './checkoutErrors'
import type { CheckoutInput } from './checkoutErrors'

const shop = (isTake: 0 | 1 = 0, line: Partial<PreviewLine> = {}) =>
  ({ order: { isTake }, list: [line] }) as unknown as PreviewShop
const pickupShop = shop(1)
const depositShop = shop(0, {
  productPresell: { store_name: '', presell_type: 2, delivery_type: 1, delivery_day: 15, final_start_time: '' },
})

const validInput: CheckoutInput = {
  paymentMethod: 'balance',
  preview: { status: 'finish', order_model: 0, order_type: 0, order: [shop()] },
  isAgreed: false,
  contact: { real_name: '何以川', phone: '13705713316' },
  form: [],
  remarks: {},
}
const createInput = ({
  preview = {},
  ...fields
}: Omit<Partial<CheckoutInput>, 'preview'> & { preview?: Partial<CheckoutInput['preview']> }): CheckoutInput => ({
  ...validInput,
  ...fields,
  preview: { ...validInput.preview, ...preview },
})

test.each<[string | undefined, Parameters<typeof createInput>[0]]>([
  [undefined, {}],
  ['请选择支付方式', { paymentMethod: '', preview: { status: 'noAddress' } }],
  ['请选择收货地址', { preview: { status: 'noAddress' } }],
  ['收货地址不在配送区域', { preview: { status: 'noDeliver' } }],
  ['暂不发货', { preview: { status: 'noDeliver', order_model: 2 } }], // 2: not sent by express
  // `order_type` 2 is a presale.
  ['请阅读并勾选协议，否则无法进行操作', { preview: { order_type: 2, order: [depositShop] } }],
  [undefined, { preview: { order_type: 2, order: [depositShop] }, isAgreed: true }],
  ['请填写收货人姓名', { preview: { order: [shop(), pickupShop] }, contact: { real_name: '', phone: '' } }],
  [
    '收货人电话格式不正确',
    { preview: { order: [pickupShop] }, contact: { real_name: '何以川', phone: '12005713316' } },
  ],
  // Only the remark for the shop with the lowest id is checked.
  ['备注不允许输入表情！', { remarks: { 3: '尽快😀', 5: '好' } }],
  [undefined, { remarks: { 5: '尽快😀', 3: '工作日送，1层' } }],
])('first error of an order: %s', (error, change) =>
  expect(Object.values(getCheckoutErrors(createInput(change))).find(Boolean)).toBe(error),
)
