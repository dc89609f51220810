import { ref, shallowRef } from 'vue'
import { getComputeBeansRechargeOrderDetail } from '@/api/beans'
import { getOrders, groupOrderDetail } from '@/api/orders'
import type { GroupOrder, UnpaidShopOrder } from '@/api/orders'
import { readRechargeOrder } from '@/domain/market/rechargeOrder'
import type { RechargeOrder } from '@/domain/market/rechargeOrder'
import { isDialogOpen, toast } from '@/platform/feedback'
import { explainFailure, toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { isLoginFailure } from '@/session/errors'
import { isFinalRefusal } from '@/session/refusals'
import { isRechargeOrder } from './isRechargeOrder'

type Lines = Pick<UnpaidShopOrder, 'orderProduct'>

/** Whether a paid order is in the list 待发货 (status 1). It may have been shipped since. */
async function isToShip({ orderList }: GroupOrder) {
  const getLineIds = (orders: readonly Lines[]) =>
    orders.flatMap(({ orderProduct }) => orderProduct.map(({ order_product_id }) => order_product_id))
  const { list: ordersToShip } = (await getOrders({ status: 1, page: 1, limit: 20 })).data
  const idsToShip = getLineIds(ordersToShip)
  return getLineIds(orderList).some(id => idsToShip.includes(id))
}

/**
 * An order that waits for its payment. `orderId` is the id of all orders of one checkout, or the number of an order for
 * beans. `leave` replaces the page by the list of orders: after a payment on another device, and if the order is gone.
 * Its argument is the status that the list shows, or nothing for all.
 */
export function useUnpaidOrder(orderId: string, leave: (status?: number) => unknown) {
  const id = ref(orderId)
  const order = shallowRef<GroupOrder>()
  const rechargeOrder = shallowRef<RechargeOrder>()
  /** Why the last load has failed. */
  const problem = shallowRef<Problem>()
  const guard = useStaleGuard()

  async function load() {
    const isCurrent = guard.start()
    try {
      await (isRechargeOrder(id.value) ? loadRechargeOrder(isCurrent) : loadOrder(isCurrent))
    } catch (error) {
      if (!isLoginFailure(error)) await handleFailure(error, isCurrent)
    }
  }

  async function loadRechargeOrder(isCurrent: () => boolean) {
    const { data } = await getComputeBeansRechargeOrderDetail(id.value)
    if (!isCurrent()) return
    problem.value = undefined
    rechargeOrder.value = readRechargeOrder(data)
  }

  async function loadOrder(isCurrent: () => boolean) {
    const { data } = await groupOrderDetail(id.value)
    if (!isCurrent()) return
    problem.value = undefined
    if (data.paid === 1) {
      // meanwhile, perhaps on another device
      const status = (await isToShip(data).catch(() => false)) ? 1 : undefined
      if (isCurrent()) leave(status)
      return
    }
    id.value = String(data.group_order_id || id.value)
    order.value = data
  }

  async function handleFailure(error: unknown, isCurrent: () => boolean) {
    const [newProblem, reason] = await Promise.all([toProblem(error), explainFailure(error, '订单详情获取失败')])
    if (!isCurrent()) return
    const isGone = isFinalRefusal(error) // the order was cancelled meanwhile, for example
    const isPageEmpty = !order.value && !rechargeOrder.value // it then shows the problem itself
    const hasFailedBefore = problem.value !== undefined // the page retries by itself; one message is enough
    problem.value = newProblem
    const needsToast = isGone || !(isPageEmpty || hasFailedBefore)
    if (needsToast && !isDialogOpen()) toast(reason) // an open dialog already shows the reason
    if (isGone) leave()
  }

  return { id, order, rechargeOrder, problem, load }
}
