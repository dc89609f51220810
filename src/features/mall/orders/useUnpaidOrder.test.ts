// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getComputeBeansRechargeOrderDetail } from '@/api/beans'
import { getOrders, groupOrderDetail } from '@/api/orders'
import { isDialogOpen, toast } from '@/platform/feedback'
import { RequestError } from '@/session/errors'
import { useUnpaidOrder } from './useUnpaidOrder'

vi.mock('@/api/beans')
vi.mock('@/api/orders')
vi.mock('@/platform/feedback')

const leave = vi.fn()
const use = (id: string) => effectScope().run(() => useUnpaidOrder(id, leave))!
const unpaid = { data: { paid: 0, group_order_id: 908, orderList: [] } } as never
const cancelled = new RequestError('订单已取消', { status: 400 })
const lost = new RequestError('服务器繁忙', { status: 502 })

beforeEach(() => {
  vi.clearAllMocks()
})

test('loads an order by any of its numbers, and one for beans by its own', async () => {
  vi.mocked(groupOrderDetail).mockResolvedValue(unpaid)
  const order = use('WX2026')
  await order.load()
  expect({ id: order.id.value, order: order.order.value }).toMatchObject({ id: '908', order: { paid: 0 } })

  vi.mocked(getComputeBeansRechargeOrderDetail).mockResolvedValue({ data: { order_no: 'RCB1' } } as never)
  const beansOrder = use('RCB1')
  await beansOrder.load()
  expect(beansOrder.rechargeOrder.value).toBeDefined()
})

test.each([
  [3, 1],
  [4, undefined],
])('a paid order with the product 3 leads to its list if %i is still to ship', async (order_product_id, status) => {
  const paidOrder = { orderProduct: [{ order_product_id: 3 }] }
  vi.mocked(groupOrderDetail).mockResolvedValue({ data: { paid: 1, orderList: [paidOrder] } } as never)
  vi.mocked(getOrders).mockResolvedValue({ data: { list: [{ orderProduct: [{ order_product_id }] }] } } as never)
  await use('908').load()
  expect(leave.mock.calls).toEqual([[status]])
})

test("tells once why an order can't be reloaded, and leaves one that is gone", async () => {
  const order = use('908')
  /** The texts that appear while the order loads. */
  async function load(reply: Promise<never>) {
    vi.mocked(toast).mockClear()
    vi.mocked(groupOrderDetail).mockReturnValueOnce(reply)
    await order.load()
    return vi.mocked(toast).mock.calls.map(([text]) => text)
  }
  expect(await load(Promise.reject(lost))).toEqual([]) // the page itself shows the problem
  expect(order.problem.value).toMatchObject({ text: '服务器繁忙' })
  expect(await load(Promise.resolve(unpaid))).toEqual([])
  expect(await load(Promise.reject(lost))).toEqual(['服务器繁忙'])
  expect(await load(Promise.reject(lost))).toEqual([])
  expect(leave).not.toHaveBeenCalled()
  expect(await load(Promise.reject(cancelled))).toEqual(['订单已取消'])
  expect(leave).toHaveBeenCalledOnce()
  vi.mocked(isDialogOpen).mockReturnValue(true)
  expect(await load(Promise.reject(cancelled))).toEqual([])
})
