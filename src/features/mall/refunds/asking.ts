import { cancelRefund, createRefund, getRefunds, refundDetail, returnOrder, sendGoodsBack } from '@/api/refunds'
import type { RefundState } from '@/api/refunds'
import type { Id } from '@/api/parameters'
import { toCents } from '@/domain/money/amount'
import { closePage, pages, replacePage } from '@/platform/pages'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'

interface Wish {
  order_id: Id
  /** Of which goods, and how much; missing where everything is given back. */
  order_product_id?: string[]
  price?: string
  reason: string
  mark: string
}

async function findRefund({ order_id, order_product_id, price, reason, mark }: Wish, since: number) {
  const goods = (ids: readonly unknown[]) => ids.map(String).sort().join()
  const { data: { list } } = await getRefunds({ page: 1, limit: 10 })
  return list.find(refund => String(refund.order_id) === String(order_id)
    && refund.refund_message === reason && refund.mark === mark
    && (!order_product_id || goods(refund.refundProduct.map(({ product }) => product.order_product_id)) === goods(order_product_id))
    && (!price || toCents(refund.refund_price) === toCents(price))
    && readTime(refund.create_time)!.getTime() >= since)?.refund_order_id
}

const common = {
  about: ({ order_id, order_product_id = [] }: Wish) => [order_id, ...order_product_id].join(),
  where: '售后/退款',
  another: ({ price }: Wish) => `刚才的退款申请${price ? `（¥${price}）` : ''}已经提交，还要再申请一次吗？`,
}

/** Asks for the money of some goods. */
export const refunding = createOperation('refund', {
  ...common,
  send: async ({ order_id, price, reason, ...request }: Required<Wish> & Pick<Parameters<typeof createRefund>[1], 'refund_type' | 'refund_num' | 'pics'>) =>
    (await createRefund(order_id, { ...request, refund_price: price, refund_message: reason })).data.refund_order_id,
  find: findRefund,
})

/** Sends back a whole order. */
export const returning = createOperation('return', {
  ...common,
  send: async ({ order_id, mark, reason, pics }: Wish & { pics: string[] }) =>
    (await returnOrder(order_id, { refund_reason_wap: reason, refund_reason_wap_explain: mark, refund_reason_wap_img: pics })).data.refund_order_id,
  find: findRefund,
})

const isNow = async (id: Id, state: RefundState) => (await refundDetail(id)).data.status === state || undefined

export const withdrawing = createOperation('refund_withdrawal', {
  send: async (id: Id) => Boolean(await cancelRefund(id)),
  find: id => isNow(id, -2),
  about: id => id,
})

export const sendingBack = createOperation('refund_parcel', {
  send: async ({ id, parcel }: { id: Id, parcel: Parameters<typeof sendGoodsBack>[1] }) => Boolean(await sendGoodsBack(id, parcel)),
  find: ({ id }) => isNow(id, 2),
  about: ({ id }) => id,
})

/** The request stands: from here Back leads to the order, not to what was asked before. */
export function leaveTo(...next: Parameters<typeof replacePage>) {
  void replacePage(...next)
  for (const page of pages.value.slice(0, -1)) if (page.path.startsWith('/pages/users/refund/') && page.path !== '/pages/users/refund/list') closePage(page)
}
