import { computed, reactive, ref } from 'vue'
import type { Id } from '@/api/parameters'
import { checkPointsOrder, createPointsOrder, getPointsOrder, payPointsOrder } from '@/api/points'
import { pay, tellEnd } from '@/domain/money/pay'
import type { PaymentEnd } from '@/domain/money/pay'
import { usePayWays } from '@/domain/money/payWays'
import { findAddress } from '@/domain/orders/findAddress'
import { fetchOwnRecord } from '@/domain/people/ownRecord'
import { useAppEvent } from '@/platform/events'
import { showLoading, toast } from '@/platform/feedback'
import { replacePage, usePage } from '@/platform/pages'
import { useClosePage } from '@/screen/useClosePage'
import { useLoad } from '@/screen/useLoad'
import { useRefreshOnReturn } from '@/screen/useRefreshOnReturn'
import { useTask } from '@/screen/useTask'
import { isLoginFailure } from '@/session/errors'
import { isRefusal } from '@/session/operation'
import { useAppStore } from '@/session/store'
import { readChoice, whyNot } from './exchange'

const UNSURE = '没有收到服务器的答复，请再点一次立即兑换，不会重复兑换'

/** An exchange in the making: what it costs, where it goes, and how the money beside the points is paid. */
export function useExchange() {
  const { query: { cartId = '' } } = usePage<'/pages/points_mall/integral_order'>()
  const closePage = useClosePage()
  const store = useAppStore()

  /** The address that was asked for last. What is on the page always belongs together. */
  let wanted: Id | undefined
  const order = useLoad(async () => {
    const address = await findAddress(wanted)
    const { data: preview } = await checkPointsOrder({ ...readChoice(cartId), address_id: address?.address_id })
    return { data: { address, preview } }
  })

  /** Nobody knows whether the order exists: until that is clear, the same key must come again, and nothing else. */
  let unsure = false
  function refresh() {
    if (unsure) toast(UNSURE)
    else if (!submit.running) void order.reload()
  }
  function sendTo(addressId: Id) {
    wanted = addressId
    refresh()
  }

  const ways = usePayWays()
  const chosen = ref<string>()
  const way = computed({ get: () => chosen.value ?? ways.value[0]?.value ?? '', set: (value) => { chosen.value = value } })
  const mark = ref('')

  const submit = useTask(async () => {
    const { address, preview } = order.data!
    const wrong = whyNot({ preview, hasReceiver: Boolean(address?.real_name), way: way.value, balance: store.user.now_money })
    if (wrong) return toast(wrong)
    const uncover = showLoading('兑换中')
    try {
      const { data: { order_id, paid } } = await createPointsOrder({ key: preview.key, mark: mark.value, pay_type: way.value }).catch((error) => {
        unsure = !isRefusal(error) && !isLoginFailure(error)
        // What the server refuses has changed since it was shown.
        if (isRefusal(error)) void order.reload()
        throw error
      })
      const start = () => payPointsOrder(order_id, way.value).finally(uncover)
      leave(order_id, paid ? 'paid' : await pay(way.value, start, async () => (await getPointsOrder(order_id)).data.paid === 1))
    } finally {
      uncover()
    }
  }, UNSURE)

  function leave(order_id: number, end: PaymentEnd) {
    fetchOwnRecord().catch(console.warn)
    if (end === 'paid') toast('兑换成功', 'success')
    else tellEnd(end)
    closePage(() => end === 'paid' || end === 'unknown'
      ? replacePage('/pages/points_mall/exchange_record')
      : replacePage('/pages/points_mall/integral_order_details', { order_id })) // it waits for its money
  }

  // The address book may have changed, and the balance.
  useRefreshOnReturn(refresh)
  fetchOwnRecord().catch(console.warn)
  useAppEvent('checkout_address', (answer) => { if (answer.cartId === cartId) wanted = answer.addressId })

  return reactive({ cartId, order, sendTo, ways, way, mark, submit })
}
