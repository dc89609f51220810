// @vitest-environment happy-dom
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { computed, createApp, reactive, ref } from 'vue'
import { getInvoiceDetailsList } from '@/api/invoices'
import { pageKey, topPage } from '@/platform/pages'
import { invoiceChoice } from './invoiceChoice'
import { orderCall } from './orderCall'
import { useCheckout } from './useCheckout'

vi.mock('@/api/invoices')
vi.mock('@/domain/money/paymentMethods', async original => ({
  ...(await original<object>()),
  usePaymentMethods: () => computed(() => [{ value: 'wechat' }]),
}))
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), topPage: vi.fn() }))
vi.mock('@/domain/people/ownProfile', () => ({ fetchOwnProfile: async () => {} }))
vi.mock('./checkoutErrors', () => ({ getCheckoutErrors: () => ({}) }))
vi.mock('./usePreview', () => ({
  usePreview: () =>
    reactive({
      data: { order: [], order_price: '10.00' },
      choice: { coupons: {}, pickupShopIds: [] },
      load: async () => {},
    }),
}))

test('sends the order with its invoice, also if the user closes the page while the invoice details are read again', async () => {
  const invoice = { user_receipt_id: 5, receipt_title: '云川科技' } as never
  invoiceChoice.choose(3, invoice)
  vi.mocked(getInvoiceDetailsList).mockResolvedValue({ data: { list: [invoice] } } as never)
  const sendOrder = vi.spyOn(orderCall, 'run').mockRejectedValue({ status: 400, message: '' })
  const page = { query: { cartId: '12' }, visible: ref(true), handlers: { leave: new Set() } } as never
  vi.mocked(topPage).mockReturnValue(page)
  let checkout!: ReturnType<typeof useCheckout>
  const app = createApp({
    setup() {
      checkout = useCheckout()
    },
    render: () => null,
  })
  app.use(createPinia())
  app.provide(pageKey, page)
  app.mount(document.createElement('div'))
  await new Promise(resolve => {
    setTimeout(resolve)
  }) // until the page has loaded

  const submission = checkout.submit.run()
  vi.mocked(topPage).mockReturnValue(undefined)
  app.unmount()
  await submission
  expect(sendOrder).toHaveBeenCalledWith(
    expect.objectContaining({ order: expect.objectContaining({ receipt_data: { 3: invoice } }) }),
  )
})
