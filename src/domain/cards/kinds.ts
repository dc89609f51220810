/** Somebody asks for prices, wants to buy, or has something to sell. */
export type CardKind = 'inquiry' | 'purchase' | 'product'

export const cardNames: Readonly<Record<CardKind, string>> = { inquiry: '询价', purchase: '求购', product: '商品' }

/** What stands for a card whose content says nothing. */
export const cardTitles: Readonly<Record<CardKind, string>> = { inquiry: '询价信息', purchase: '求购信息', product: '商品信息' }

/** The messages that bring cards which their owner can change and close. */
export const liveTypes: Readonly<Record<number, CardKind>> = { 23: 'inquiry', 24: 'purchase', 25: 'product' }

/** Those of earlier versions stay as they were sent. */
export const olderTypes: Readonly<Record<number, CardKind>> = { 20: 'inquiry', 21: 'purchase', 22: 'product' }

/** Every part of the server has its own words. */
const words: Record<CardKind, string[]> = {
  inquiry: ['inquiry', 'inquiry_order'],
  purchase: ['purchase', 'demand', 'buy', 'sourcing', 'source', 'buy_request', 'purchase_demand', 'demand_order', 'demand_card'],
  product: ['product', 'goods', 'commodity', 'store_product', 'product_order', 'product_card', 'goods_order', 'goods_card'],
}
const kinds = new Map(Object.entries(words).flatMap(([kind, all]) => all.map(word => [word, kind as CardKind])))

/** Answers nothing for a word that names no kind. */
export const readCardKind = (word: unknown) => kinds.get(String(word ?? '').trim().toLowerCase())
