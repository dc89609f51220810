import { computed, onScopeDispose, reactive, ref } from 'vue'
import { createOrder, getPayResult, payOrder } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { NO_RESULT, pay, tellEnd } from '@/domain/money/pay'
import type { PaymentEnd } from '@/domain/money/pay'
import { fetchOwnRecord } from '@/domain/people/ownRecord'
import { useAppEvent } from '@/platform/events'
import { showLoading, toast } from '@/platform/feedback'
import { onPageShow, replacePage, topPage, usePage } from '@/platform/pages'
import { useClosePage } from '@/screen/useClosePage'
import { useTask } from '@/screen/useTask'
import { isLoginFailure } from '@/session/errors'
import { useAppStore } from '@/session/store'
import { whyNot } from './checks'
import { invoiceChoice } from './invoiceChoice'
import { readForm } from './merchantForm'
import type { FormItem } from './merchantForm'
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

  const submit = useTask(async () => {
    const now = preview.data!
    const wrong = whyNot({ way: way.value, preview: now, isAgreed: isAgreed.value, contact, form: form.value, remarks, balance: store.user.now_money })
    if (wrong) return toast(wrong)
    const uncover = showLoading('订单支付中')
    try {
      const { data: order } = await createOrder({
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
      }).catch((error) => {
        // What the server refuses has changed since it was shown. Without an answer, the same key must come again.
        if (typeof error !== 'string' && !isLoginFailure(error)) void load()
        throw error
      })
      invoiceChoice.forget()
      // Who has gone meanwhile doesn't want to be asked for money any more.
      if (topPage() !== page && !order.paid) {
        closePage()
        return toast('订单已提交，请到“我的订单”付款')
      }
      const start = () => payOrder(order.order_id, way.value).finally(uncover)
      const isPaid = async () => (await getPayResult(order.order_id)).data.paid === 1
      leave(order.order_id, order.paid ? 'paid' : await pay(way.value, start, isPaid))
    } finally {
      uncover()
    }
  }, '没有收到服务器的答复，请再点一次提交订单，不会重复下单')

  /** The order exists: there is nothing left to do here. */
  function leave(order_id: number, end: PaymentEnd) {
    if (topPage() !== page) {
      closePage()
      return tellEnd(end)
    }
    // Nobody knows yet whether the balance was charged; the list will say it.
    if (end === 'unknown' && way.value === 'balance') {
      tellEnd(end)
      return void replacePage('/pages/users/order_list/index')
    }
    // Without a result nothing has failed yet: the page goes on asking.
    const reason = typeof end === 'object' && end.failed !== NO_RESULT ? end.failed : 'success'
    // The result page knows one reason why the balance couldn't pay. Whatever else went wrong, the order can be paid again.
    const isStillOpen = end === 'cancelled' || (way.value === 'balance' && end !== 'paid' && !reason.includes('余额不足'))
    if (!isStillOpen) return void replacePage('/pages/order_pay_status/index', { order_id, msg: reason })
    if (typeof end === 'object') toast(reason)
    void replacePage('/pages/order_details/stay', { order_id })
  }

  // While a provider takes the money, the app may go to the background and come back.
  onPageShow(() => {
    if (submit.running) return
    void load()
    fetchOwnRecord().catch(console.warn)
  })
  useAppEvent('checkout_address', (chosen) => { if (chosen.cartId === cartId) elsewhere = chosen.addressId })
  onScopeDispose(invoiceChoice.forget)

  return reactive({ cartId, preview, way, isAgreed, contact, remarks, form, invoices, submit, load, points: computed(() => Number(store.user.integral) || 0) })
}
