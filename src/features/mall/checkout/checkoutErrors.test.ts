import { expect, test } from 'vitest'
import type { PreviewLine, PreviewShop } from '@/api/orders'
import { getCheckoutErrors } from './checkoutErrors'
import type { CheckoutInput } from './checkoutErrors'
import { getItemError, readForm, textKinds } from './merchantForm'
import type { FormItem } from './merchantForm'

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

const item = (
  kind: FormItem['kind'],
  value: FormItem['value'],
  textKind: number = textKinds.any,
  required = true,
): FormItem => ({
  kind,
  value,
  textKind,
  required,
  key: 'key',
  label: '机房',
  placeholder: '',
  options: [],
  maxPictures: 9,
})

test.each<[string | undefined, FormItem]>([
  ['请填写机房', item('texts', ' ')],
  ['请填写机房', item('checkboxs', '')],
  ['请选择机房', item('timeranges', '')],
  ['请选择机房', item('dateranges', [])],
  ['请填写大于0的机房', item('texts', '', textKinds.positiveNumber)],
  [undefined, item('texts', '十二', textKinds.positiveNumber)], // only numbers up to 0 are refused
  ['请填写正确的机房', item('texts', '', textKinds.mobile)],
  ['请填写正确的机房', item('texts', 'a@b', textKinds.email, false)],
  [undefined, item('texts', 'he.yi@mail.example', textKinds.email)],
  [undefined, item('texts', '', textKinds.email, false)],
  ['请填写正确的机房', item('texts', '330110199013011234', textKinds.identityCard)], // month 13
  [undefined, item('texts', '33011019901201123x', textKinds.identityCard)],
  ['请上传机房', item('uploadPicture', [])],
  ['图片还在上传，请稍候', { ...item('uploadPicture', [], textKinds.any, false), uploading: true }],
  [undefined, item('uploadPicture', [], textKinds.any, false)],
  [undefined, item('radios', '')], // never checked, because the first option is the default
])("checks a field of the shop's own form: %s", (error, field) => expect(getItemError(field)).toBe(error))

test("the shop's own form starts with its defaults, in its order", () => {
  const now = new Date('2026-06-18T09:41:00').getTime()
  const record = (
    name: FormItem['kind'],
    timestamp: number,
    valConfig?: { tabVal: number; tabData?: number; specifyDate?: string | string[] },
  ) => ({
    name,
    key: name,
    timestamp,
    titleConfig: { value: name },
    titleShow: { val: false },
    valConfig,
    wordsConfig: { list: [{ val: '一' }, { val: '二' }] },
  })
  // `timestamp` gives the order. `tabVal` 0: there is a default. `tabData` 0: it is the current time, 1: `specifyDate`.
  const form = readForm(
    {
      a: record('timeranges', 5, { tabVal: 0, tabData: 1, specifyDate: ['09:00', '18:00'] }),
      b: record('dates', 2, { tabVal: 0, tabData: 0 }),
      c: record('times', 3, { tabVal: 1, tabData: 0 }),
      d: record('dateranges', 4, { tabVal: 0, tabData: 0 }),
      e: record('radios', 1),
    },
    now,
  )
  expect(form.map(({ value }) => value)).toEqual([
    '一',
    '2026-06-18',
    '',
    ['2026-06-18', '2026-06-18'],
    '09:00 - 18:00',
  ])
})
