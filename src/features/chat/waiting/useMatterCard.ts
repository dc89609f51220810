import { computed, shallowRef } from 'vue'
import type { Ref } from 'vue'
import { getOrderDetail } from '@/api/orders'
import type { LineInfo } from '@/api/orders'
import { refundDetail } from '@/api/refunds'
import { kindOfType } from '@/domain/messages/kinds'
import { fetchGoods, readGoodsCard } from '@/domain/messages/market/goods'
import { readListingCard } from '@/domain/messages/market/listing'
import { useMarketFacts } from '@/domain/messages/market/useMarketFacts'
import { readLine } from '@/domain/orders/line'
import type { MarketCardFacts } from '@/domain/trade/MarketCard.vue'
import { ORDER, REFUND } from './matters'
import type { Matter } from './matters'

interface MatterCard {
  /** Undefined until it is loaded. */
  card: Readonly<Ref<MarketCardFacts | undefined>>
  action: string
}

export function useMatterCard({ type, content }: Matter): MatterCard {
  if (type === ORDER) return { action: '发送订单', card: load(() => fetchOrder(content)) }
  if (type === REFUND) return { action: '发送退款单', card: load(() => fetchRefund(content)) }
  const message = { msn_type: type, msn: content }
  if (kindOfType(type) === 'listing') return { action: '发送商品', card: computed(() => readListingCard(message)) }
  const goods = readGoodsCard(message)
  const facts = useMarketFacts(() => `${type}:${goods.id}`, () => fetchGoods(goods), { lines: ['商品信息暂不可用，点击查看详情'] })
  return { action: '发送商品', card: computed(() => ({ ...goods, ...facts.value })) }
}

function load(fetch: () => Promise<MarketCardFacts>) {
  const card = shallowRef<MarketCardFacts>()
  fetch().then((facts) => { card.value = facts }, error => console.info('[chat] what the chat is about is not known', error))
  return card
}

function pictureOf(info?: LineInfo) {
  const { name = '', picture = '' } = info ? readLine(info) : {}
  return { title: name, image: picture }
}

async function fetchOrder(id: string): Promise<MarketCardFacts> {
  const { order_sn, orderProduct, total_num, pay_price } = (await getOrderDetail(id)).data
  return { typeLabel: '订单', ...pictureOf(orderProduct[0]?.cart_info), lines: [`订单号：${order_sn}`, `共${total_num}件商品，合计 ￥${pay_price}`], price: pay_price }
}

async function fetchRefund(id: string): Promise<MarketCardFacts> {
  const { refund_order_sn, refundProduct, refund_num, refund_price } = (await refundDetail(id)).data
  return { typeLabel: '退款单', ...pictureOf(refundProduct[0]?.product.cart_info), lines: [`退款单号：${refund_order_sn}`, `共${refund_num}件商品，合计 ￥${refund_price}`], price: refund_price }
}
