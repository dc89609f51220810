import type { Component } from 'vue'
import type { SupplyCardType } from '@/api/supply'
import IconOther from '~icons/ph/note'
import IconProduct from '~icons/ph/package'
import IconInquiry from '~icons/ph/seal-question'
import IconPurchase from '~icons/ph/shopping-bag'
import type { Choice } from './choices'

/** 询价, 求购 and 商品. */
export type CardKind = SupplyCardType

/** `other` is a kind that this app version doesn't know. Such a card only shows its rows. */
export type AnyKind = CardKind | 'other'

/** Facts about the goods besides category, model, description and quantity. */
export type FactName = 'price' | 'origin' | 'delivery' | 'condition' | 'invoice' | 'services' | 'validity'

interface Kind {
  /** 询价 */
  name: string
  /** Title of its form, and of a card without content. */
  title: string
  icon: Component
  tint?: 'inquiry' | 'purchase' | 'product'
  /** Cards of earlier versions, which can't be changed. */
  older?: {
    message: number
    title: string
    /** Title of the card when a message quotes it. */
    quotedTitle: string
    /** Labels on the moderation page, where they differ. */
    tells?: Partial<Record<FactName | 'category' | 'quantity', string>>
    /** First message to the publisher. */
    buildGreeting: (goods: string, facts: { category: string, model: string, quantity: string }) => string
  }
  /** Other names of the kind in the server's records. Links use the first one. */
  aliases: readonly string[]
  /** How other users respond: they send a quote, or contact the owner. Only quotes are shown on the card. */
  answer?: 'quote' | 'contact'
  /**
   * Where the goods are listed. `market`: market products, with codes. `category`: supply categories, with ids for
   * category and model. `path`: the same, but only the model has an id, and its name begins with the category.
   */
  catalog: 'market' | 'category' | 'path'
  /** Labels of its facts, in display order. */
  tells: Partial<Record<FactName, string>>
  /** Facts that the owner fills in, besides the validity. */
  asks: readonly Exclude<FactName, 'validity'>[]
  /** Default for cards from a group, when the owner chooses none. */
  delivery?: Choice<'delivery'>
  /** Label of the user's own cards: 我的询价. */
  own: string
  /** Label of a group's count of today's cards: 询价需求. */
  demand: string
  /** Button text on a shared card. */
  shareButtonText: string
  /** Texts in the order hall. Its tabs are sorted by `place`. */
  hall: { place: number, name: string, title: string, amount: string, publisher: string }
}

/** A kind that users can publish. */
interface KnownKind extends Kind {
  tint: NonNullable<Kind['tint']>
  /** Message type of its current cards, which the owner can change and close. */
  message: number
  answer: 'quote' | 'contact'
}

export const kinds: Readonly<Record<CardKind, KnownKind> & { other: Kind }> = {
  inquiry: {
    name: '询价',
    title: '询价信息',
    icon: IconInquiry,
    tint: 'inquiry',
    message: 23,
    older: {
      message: 20,
      title: '询价单',
      quotedTitle: '询价单',
      tells: { validity: '有效期' },
      buildGreeting: (goods, { category, model }) => `您好，您询问的${goods ? ` ${category && model && !model.includes(category) ? `${category}/` : ''}${goods}` : '产品'}，我这边有合适的价格，方便聊聊吗？`,
    },
    aliases: ['inquiry', 'inquiry_order'],
    answer: 'quote',
    catalog: 'market',
    tells: { condition: '产品状态', validity: '截止日期' },
    asks: [],
    own: '我的询价',
    demand: '询价需求',
    shareButtonText: '我要报价',
    hall: { place: 2, name: '询价', title: '询价详情', amount: '需求数量', publisher: '采购方' },
  },
  purchase: {
    name: '求购',
    title: '求购信息',
    icon: IconPurchase,
    tint: 'purchase',
    message: 24,
    older: {
      message: 21,
      title: '求购信息',
      quotedTitle: '求购信息',
      tells: { category: '需求品类', quantity: '数量要求', price: '价格要求' },
      buildGreeting: goods => `您好，我看到您的求购信息${goods && `：${goods}`}，我这边有相关资源，方便聊聊吗？`,
    },
    aliases: ['demand', 'purchase', 'buy', 'sourcing', 'source', 'buy_request', 'purchase_demand', 'demand_order', 'demand_card'],
    answer: 'contact',
    catalog: 'category',
    tells: { price: '价格', delivery: '交付方式', validity: '有效期' },
    asks: ['delivery'],
    delivery: 'spot',
    own: '我的需求',
    demand: '求购需求',
    shareButtonText: '去联系买家',
    hall: { place: 1, name: '求购', title: '求购详情', amount: '采购数量', publisher: '采购方' },
  },
  product: {
    name: '商品',
    title: '商品信息',
    icon: IconProduct,
    tint: 'product',
    message: 25,
    older: {
      message: 22,
      title: '商品单（现货）',
      quotedTitle: '商品信息',
      buildGreeting: (goods, { quantity }) => `您好，我想了解您的货源${goods || quantity ? `：${[goods, quantity].filter(Boolean).join('，')}` : ''}，怎么交易？`,
    },
    aliases: ['product', 'goods', 'commodity', 'store_product', 'product_order', 'product_card', 'goods_order', 'goods_card'],
    answer: 'contact',
    catalog: 'path',
    tells: { price: '价格', origin: '货源地', delivery: '产品状态', condition: '成色', invoice: '发票', services: '服务', validity: '有效期' },
    asks: ['origin', 'price', 'invoice', 'delivery', 'condition', 'services'],
    own: '我的商品',
    demand: '商品信息',
    shareButtonText: '去联系卖家',
    hall: { place: 3, name: '出售', title: '商品详情', amount: '商品数量', publisher: '供货方' },
  },
  other: {
    name: '卡片',
    title: '卡片信息',
    icon: IconOther,
    aliases: [],
    catalog: 'category',
    tells: { validity: '有效期' },
    asks: [],
    own: '我的发布',
    demand: '其他需求',
    shareButtonText: '查看详情',
    hall: { place: 0, name: '需求', title: '需求详情', amount: '数量', publisher: '采购方' },
  },
}

/** Kinds that users can publish, in the order of tabs and buttons. */
export const cardKinds = (Object.keys(kinds) as AnyKind[]).filter(kind => kind !== 'other')

/** Whether other users can send quotes. */
export const takesQuotes = (kind: AnyKind) => kinds[kind].answer === 'quote'

/** The kind of card in messages of this type. Current cards and those of earlier versions have different types. */
export const findCardKind = (messageType: unknown) => cardKinds.find(kind => kinds[kind].message === Number(messageType))
export const findLegacyCardKind = (messageType: unknown) => cardKinds.find(kind => kinds[kind].older?.message === Number(messageType))

/** Reads any of the names that the server uses for a kind. Undefined for an unknown name. */
export function readCardKind(value: unknown) {
  const name = String(value ?? '').trim().toLowerCase()
  return cardKinds.find(kind => kind === name || kinds[kind].aliases.includes(name))
}
