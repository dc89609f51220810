import { getCombinationDetail, getPresellProductDetail, getProductDetail } from '@/api/goods'
import type { GoodsDetail } from '@/api/goods'
import { firstNonEmptyText, isRecord, parseRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import type { MarketCardFacts } from '@/domain/trade/MarketCard.vue'

/** What the mall sells: by the message's type, how it is called there, and how a message can bring its record along. */
const sorts = {
  4: { typeLabel: '商城商品', member: 'product', id: 'product_id', page: '/pages/goods_details/index', load: getProductDetail },
  7: { typeLabel: '预售商品', member: 'presell', id: 'product_presell_id', page: '/pages/activity/presell_details/index', load: getPresellProductDetail },
  8: { typeLabel: '拼团商品', member: 'productGroup', id: 'product_group_id', page: '/pages/activity/combination_details/index', load: getCombinationDetail },
} as const

type Sort = keyof typeof sorts

export interface GoodsCard extends MarketCardFacts {
  type: Sort
  /** Empty when the message names nothing. */
  id: string
  /** Its record came along. */
  isComplete: boolean
}

const wholeNumber = (value: unknown) => /^\s*0*([1-9]\d*)\s*$/.exec(String(value ?? ''))?.[1]

/** The content is its sender's words: only the number in it counts. What the server knows stands beside it, or is asked for. */
export function readGoodsCard(message: Fields): GoodsCard {
  const type = Number(valuesOf(message, 'msn_type')[0]) as Sort
  const { typeLabel, member, id } = sorts[type] ?? sorts[4]
  const content = parseRecord(message.msn)
  const sent = [message.storeProduct, message[member]].find(isRecord)
  const product = recordOf(sent, 'product')
  const title = firstNonEmptyText(sent?.store_name, sent?.title, product.store_name, product.title)
  const image = firstNonEmptyText(sent?.image, product.image)
  const price = firstNonEmptyText(sent?.price, product.price)
  return {
    type,
    id: [message.msn, sent?.[id], recordOf(content, member)[id], content?.[id]].map(wholeNumber).find(Boolean) ?? '',
    typeLabel,
    title: title || typeLabel,
    image,
    price,
    isComplete: Boolean(title && image && price),
  }
}

/** Names the goods in the cache of loaded facts; empty for a card that needs no request. */
export const getGoodsKey = ({ type, id, isComplete }: GoodsCard) => id && !isComplete ? `${type}:${id}` : ''

export const pageOf = ({ type }: GoodsCard) => sorts[type].page

export async function fetchGoods({ type, id, typeLabel }: GoodsCard): Promise<MarketCardFacts> {
  const { data } = await sorts[type].load(id)
  if (!isRecord(data)) throw new Error('获取商品信息失败')
  const { store_name, image, price } = readProduct(data)
  return { typeLabel, title: store_name || typeLabel, image, price, over: whyOver(data) }
}

function whyOver({ is_sold, stop_time }: GoodsDetail) {
  if (is_sold !== false) return ''
  return stop_time ? '活动已结束' : '已下架'
}

/** Some records hold the goods within the sale. */
const readProduct = (data: GoodsDetail) => {
  const inner = recordOf(data, 'product')
  return {
    store_name: firstNonEmptyText(data.store_name, inner.store_name),
    image: firstNonEmptyText(data.image, inner.image),
    price: firstNonEmptyText(data.price, inner.price),
  }
}
