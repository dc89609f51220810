import { computed, onScopeDispose, reactive, ref } from 'vue'
import type { Id } from '@/api/parameters'
import { mayBePaid, tellEnd } from '@/domain/money/pay'
import type { PaymentEnd } from '@/domain/money/pay'
import { isInBalance } from '@/domain/money/payWays'
import { fetchOwnRecord } from '@/domain/people/ownRecord'
import { useAppEvent } from '@/platform/events'
import { showLoading, toast } from '@/platform/feedback'
import { onPageShow, replacePage, topPage, usePage } from '@/platform/pages'
import { useClosePage } from '@/screen/useClosePage'
import { useFormCheck } from '@/screen/useFormCheck'
import { useTask } from '@/screen/useTask'
import { isRefusal } from '@/session/errors'
import { useAppStore } from '@/session/store'
import { orderPayment } from '../orders/payments'
import { whyNot } from './checks'
import { invoiceChoice } from './invoiceChoice'
import { readForm } from './merchantForm'
import type { FormItem } from './merchantForm'
import { goodsOf, ordering } from './ordering'
import { usePreview } from './usePreview'

/** An order in the making: what it costs, what is typed for it, and how it is sent and paid. */
export function useCheckout() {
  const page = usePage<'/pages/users/order_confirm/index'>()
  const closePage = useClosePage()
  const { cartId = '', addressId } = page.query
  const store = useAppStore()
  const preview = usePreview(cartId)

  const way = ref('')
  const isAgreed = ref(false)
  const contact = reactive({ real_name: '', phone: '' })
  const remarks = reactive<Record<string, string>>({})
  const form = ref<FormItem[]>([])
  const invoices = ref(invoiceChoice.read())

  /** An address that was chosen elsewhere, until the order is priced with it. */
  let elsewhere: Id | undefined = addressId

  async function load() {
    const id = elsewhere
    elsewhere = undefined
    await preview.load(id)
    invoices.value = invoiceChoice.read()
    const { mer_form_info } = preview.data ?? {}
    if (!form.value.length && mer_form_info) form.value = readForm(mer_form_info.value)
  }

  const { wrong: fault, passes } = useFormCheck({ order: '' })
  const submit = useTask(async () => {
    const now = preview.data!
    const wrong = whyNot({ way: way.value, preview: now, isAgreed: isAgreed.value, contact, form: form.value, remarks })
      ?? (way.value === 'balance' && !await isInBalance(now.order_price) && '余额不足！')
    if (!passes({ order: wrong || '' })) return
    const uncover = showLoading('订单支付中')
    try {
      const order = await ordering.run({
        order: {
          cart_id: cartId.split(','),
          address_id: preview.choice.address?.address_id,
          use_coupon: preview.choice.coupons,
          takes: preview.choice.takes,
          use_integral: preview.choice.usesPoints,
          pay_type: way.value,
          mark: { ...remarks },
          order_type: now.order_type,
          key: now.key,
          receipt_data: invoices.value,
          extend: Object.fromEntries(form.value.map(({ key, value }) => [key, value])),
          post: { ...contact },
        },
        price: now.order_price,
        goods: goodsOf(now),
      }).catch((error) => {
        if (isRefusal(error)) void load() // it has changed since it was shown
        throw error
      })
      invoiceChoice.forget()
      // Who has gone meanwhile doesn't want to be asked for money any more.
      if (topPage() !== page && !order.paid) {
        closePage()
        return toast('订单已提交，请到“我的订单”付款')
      }
      uncover()
      leave(order.order_id, order.paid ? 'paid' : await orderPayment.pay(order.order_id, way.value, { cover: showLoading }))
    } finally {
      uncover()
    }
  }, '订单没有提交成功，请重试', () => ordering.isRunning(cartId))

  /** The order exists: there is nothing left to do here. */
  function leave(order_id: Id, end: PaymentEnd) {
    // The result page goes on asking for money that is on its way. The balance isn't: the order itself says how it stands.
    const isResult = end === 'paid' || (mayBePaid(end) && way.value !== 'balance')
    if (!isResult || topPage() !== page) tellEnd(end)
    closePage(() => isResult ? replacePage('/pages/order_pay_status/index', { order_id }) : replacePage('/pages/order_details/stay', { order_id }))
  }

  // While a provider takes the money, the app may go to the background and come back.
  onPageShow(() => {
    if (submit.running) return
    void load()
    fetchOwnRecord().catch(console.warn)
  })
  useAppEvent('checkout_address', (chosen) => { if (chosen.cartId === cartId) elsewhere = chosen.addressId })
  onScopeDispose(invoiceChoice.forget)

  return reactive({ cartId, preview, way, isAgreed, contact, remarks, form, invoices, submit, load, isChecked: computed(() => fault.value !== undefined), points: computed(() => Number(store.user.integral) || 0) })
}
