import { computed, shallowRef } from 'vue'
import type { Ref } from 'vue'
import { getOrderDetail } from '@/api/orders'
import type { LineInfo } from '@/api/orders'
import { refundDetail } from '@/api/refunds'
import { kindOfType } from '@/domain/messages/kinds'
import { fetchGoods, readGoodsCard } from '@/domain/messages/market/goods'
import { readListingCard } from '@/domain/messages/market/listing'
import { useMarketFacts } from '@/domain/messages/market/useMarketFacts'
import { toLineSummary } from '@/domain/orders/orderLine'
import type { MarketCardContent } from '@/domain/trade/MarketCard.vue'
import { useBackgroundLoad } from '@/screen/useBackgroundLoad'
import { ORDER, REFUND } from './useCardSuggestions'
import type { CardSuggestion } from './useCardSuggestions'

/** A card above the composer, and the label of its button. */
interface SuggestedCard {
  /** Undefined until it is loaded. */
  card: Readonly<Ref<MarketCardContent | undefined>>
  action: string
}

export function useSuggestedCard({ type, content }: CardSuggestion): SuggestedCard {
  if (type === ORDER) return { action: '发送订单', card: loadCard(() => fetchOrder(content)) }
  if (type === REFUND) return { action: '发送退款单', card: loadCard(() => fetchRefund(content)) }
  const message = { msn_type: type, msn: content }
  if (kindOfType(type) === 'listing') return { action: '发送商品', card: computed(() => readListingCard(message)) }
  const goods = readGoodsCard(message)
  const getCacheKey = () => `${type}:${goods.id}`
  /** Shown if the product can't be loaded. */
  const fallback = { lines: ['商品信息暂不可用，点击查看详情'] }
  const currentFacts = useMarketFacts(getCacheKey, () => fetchGoods(goods), fallback)
  return { action: '发送商品', card: computed(() => ({ ...goods, ...currentFacts.value })) }
}

function loadCard(fetch: () => Promise<MarketCardContent>) {
  const card = shallowRef<MarketCardContent>()
  void useBackgroundLoad(async () => {
    card.value = await fetch()
  })()
  return card
}

function readTitleAndPicture(info?: LineInfo) {
  const { name = '', picture = '' } = info ? toLineSummary(info) : {}
  return { title: name, image: picture }
}

async function fetchOrder(id: string): Promise<MarketCardContent> {
  const { order_sn, orderProduct, total_num, pay_price } = (await getOrderDetail(id)).data
  return {
    ...readTitleAndPicture(orderProduct[0]?.cart_info),
    typeLabel: '订单',
    lines: [`订单号：${order_sn}`, `共${total_num}件商品，合计 ￥${pay_price}`],
    price: pay_price,
  }
}

async function fetchRefund(id: string): Promise<MarketCardContent> {
  const { refund_order_sn, refundProduct, refund_num, refund_price } = (await refundDetail(id)).data
  return {
    ...readTitleAndPicture(refundProduct[0]?.product.cart_info),
    typeLabel: '退款单',
    lines: [`退款单号：${refund_order_sn}`, `共${refund_num}件商品，合计 ￥${refund_price}`],
    price: refund_price,
  }
}
