import { readGoodsContent } from '@/api/chats'
import type { MessageRecord } from '@/api/chats'
import { getCombinationDetail, getPresellProductDetail, getProductDetail } from '@/api/goods'
import type { GoodsDetail } from '@/api/goods'
import type { MarketCardContent } from '@/domain/trade/MarketCard.vue'

/** Kinds of products in the mall by message type. `idField` is the server's name for their id. */
const goodsTypes = {
  4: { typeLabel: '商城商品', idField: 'product_id', page: '/pages/goods_details/index', getDetail: getProductDetail },
  7: {
    typeLabel: '预售商品',
    idField: 'product_presell_id',
    page: '/pages/activity/presell_details/index',
    getDetail: getPresellProductDetail,
  },
  8: {
    typeLabel: '拼团商品',
    idField: 'product_group_id',
    page: '/pages/activity/combination_details/index',
    getDetail: getCombinationDetail,
  },
} as const

type GoodsType = keyof typeof goodsTypes

export interface GoodsCard extends MarketCardContent {
  type: GoodsType
  /** Empty when the message has no id. */
  id: string
  /** The message includes the product's data, so no request is needed. */
  isComplete: boolean
}

const readPositiveInteger = (value: unknown) => /^\s*0*([1-9]\d*)\s*$/.exec(String(value ?? ''))?.[1]

/**
 * The sender controls the content, so only its id is used. Other data comes from the server, in the same message or by
 * a request.
 */
export function readGoodsCard({ msn_type, msn, product }: MessageRecord): GoodsCard {
  const type = msn_type && msn_type in goodsTypes ? (msn_type as GoodsType) : 4
  const { typeLabel, idField } = goodsTypes[type]
  const { store_name: title, image, price } = product ?? {}
  return {
    type,
    // `msn` is the id itself, or JSON that contains it.
    id: [msn, product?.[idField], readGoodsContent(msn)?.[idField]].map(readPositiveInteger).find(Boolean) ?? '',
    typeLabel,
    title: title || typeLabel,
    image,
    price,
    isComplete: Boolean(title && image && price),
  }
}

/** Cache key for `useMarketFacts`; empty when no request is needed. */
export const getGoodsKey = ({ type, id, isComplete }: GoodsCard) => (id && !isComplete ? `${type}:${id}` : '')

export const getGoodsPage = ({ type }: GoodsCard) => goodsTypes[type].page

export async function fetchGoods({ type, id, typeLabel }: GoodsCard): Promise<MarketCardContent> {
  const { data } = await goodsTypes[type].getDetail(id)
  const { store_name, image, price } = data
  return { typeLabel, title: store_name || typeLabel, image, price, offlineReason: getOfflineReason(data) }
}

function getOfflineReason({ is_sold, stop_time }: GoodsDetail) {
  if (is_sold !== false) return '' // `is_sold` means that it is on sale
  return stop_time ? '活动已结束' : '已下架'
}
