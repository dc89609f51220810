import type { Id } from '@/api/parameters'
import { createRefund, getRefundOffer, getRefunds, getReturnOffer, returnOrder } from '@/api/refunds'
import type { RefundOrderDetail } from '@/api/refunds'
import { closePage, pages, replacePage } from '@/platform/pages'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import type { IsNew } from '@/session/createIdempotentCall'
import { isRefused } from '@/session/deletion'
import { ifMatches } from '@/session/lostReply'

interface RefundInput {
  order_id: Id
  /** Ids of the returned products; missing when the whole order is returned. */
  order_product_id?: string[]
  price?: string
  reason: string
  mark: string
}

type ProductRefundInput = Required<RefundInput> &
  Pick<Parameters<typeof createRefund>[1], 'refund_type' | 'refund_num' | 'pics'>

const fetchLatest = async () => (await getRefunds({ page: 1, limit: 10 })).data.list

/** Finds the id of a requested refund after a lost reply. */
async function findRefund({ order_id, order_product_id, price, reason, mark }: RefundInput, isNew: IsNew) {
  const toSortedText = (ids: readonly unknown[]) => ids.map(String).sort().join()
  function hasSameProducts({ refundProduct }: RefundOrderDetail) {
    const refundedIds = refundProduct.map(({ product }) => product.order_product_id)
    return !order_product_id || toSortedText(refundedIds) === toSortedText(order_product_id)
  }
  const content = { order_id, refund_price: price, refund_message: reason, mark }
  const refunds = await fetchLatest()
  const newRefund = refunds.find(
    refund => isNew(refund.refund_order_id) && ifMatches(refund, content) && hasSameProducts(refund),
  )
  return newRefund?.refund_order_id
}

const ALREADY_REQUESTED = '这些商品刚才已申请退款，本次修改未生效，请核对售后进度'

const sharedOptions = {
  scope: ({ order_id, order_product_id = [] }: RefundInput) => [order_id, ...order_product_id].join(),
  existingIds: async () => (await fetchLatest()).map(({ refund_order_id }) => refund_order_id),
  find: findRefund,
  resultPage: '售后/退款',
  askBeforeRepeating: ({ price }: RefundInput) => `申请退款${price ? `¥${price}` : ''}`,
}

/** Requests a refund for some products. */
export const refundCall = createIdempotentCall('refund', {
  ...sharedOptions,
  async send({ order_id, price, reason, ...request }: ProductRefundInput) {
    const reply = await createRefund(order_id, { ...request, refund_price: price, refund_message: reason })
    return reply.data.refund_order_id
  },
  /** After a partial refund, the remaining pieces can still be returned. */
  async conflictText({ order_id, order_product_id, refund_num = 1 }) {
    const offerRequest = getRefundOffer(order_id, order_product_id)
    if (await isRefused(offerRequest)) return ALREADY_REQUESTED
    const { product } = (await offerRequest).data.productData
    const areAllOffered = product.length >= order_product_id.length
    if (!areAllOffered) return ALREADY_REQUESTED
    // The offer's `refund_num` is the maximum. A request for several products has none, because they are returned
    // completely.
    const hasEnoughPieces = product[0]!.refund_num >= refund_num
    return hasEnoughPieces ? undefined : ALREADY_REQUESTED
  },
})

/** Requests a return of the whole order. */
export const returnCall = createIdempotentCall('return', {
  ...sharedOptions,
  async send({ order_id, mark, reason, pics }: RefundInput & { pics: string[] }) {
    const reply = await returnOrder(order_id, {
      refund_reason_wap: reason,
      refund_reason_wap_explain: mark,
      refund_reason_wap_img: pics,
    })
    return reply.data.refund_order_id
  },
  conflictText: async ({ order_id }) => ((await isRefused(getReturnOffer(order_id))) ? ALREADY_REQUESTED : undefined),
})

/** Opens the next page and closes the pages of the request, so that Back leads to the order. */
export function replaceRequestPages(...nextPage: Parameters<typeof replacePage>) {
  void replacePage(...nextPage)
  const isRequestPage = (path: string) => path.startsWith('/pages/users/refund/') && path !== '/pages/users/refund/list'
  for (const page of pages.value.slice(0, -1)) if (isRequestPage(page.path)) closePage(page)
}
