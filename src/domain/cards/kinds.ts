import type { Component } from 'vue'
import type { SupplyCardType } from '@/api/supply'
import IconOther from '~icons/ph/note'
import IconProduct from '~icons/ph/package'
import IconInquiry from '~icons/ph/seal-question'
import IconPurchase from '~icons/ph/shopping-bag'
import type { Choice } from './choices'

/** Somebody asks for prices, wants to buy, or has something to sell. */
export type CardKind = SupplyCardType

/** `other` is for kinds that the server has and this app doesn't know yet: such a card shows what it says. */
export type AnyKind = CardKind | 'other'

/** What a card can say about its goods, besides what they are and how many. */
export type Detail = 'price' | 'origin' | 'delivery' | 'condition' | 'invoice' | 'services' | 'validity'

/** What the app knows about any card. */
interface Kind {
  /** 询价 */
  name: string
  /** Its form's title, and what stands for a card whose content says nothing. */
  title: string
  icon: Component
  tint?: 'inquiry' | 'purchase' | 'product'
  /** Cards of earlier versions stay as they were sent. */
  older?: {
    message: number
    title: string
    /** Above what answers it. */
    answered: string
    /** How those who clean up a group read it, where that is different. */
    tells?: Partial<Record<Detail | 'category' | 'quantity', string>>
    /** The first words to who has published it. */
    greet: (goods: string, facts: { category: string, model: string, quantity: string }) => string
  }
  /** How else the server calls it. Every part of it has its own words; links name it by the first. */
  words: readonly string[]
  answer?: 'quote' | 'contact'
  /**
   * Where its goods are listed, and how it names them there: in the `market`, by codes; in the list of categories by both
   * numbers, or by the model's alone, whose name then is a `path` that begins with its category.
   */
  goods: 'market' | 'category' | 'path'
  /** What it tells, in the order in which people read it, with its labels. */
  tells: Partial<Record<Detail, string>>
  /** Which of that its owner fills in; how long it is good for every owner does. */
  asks: readonly Exclude<Detail, 'validity'>[]
  /** When it is wanted by who doesn't say so in a group. */
  delivery?: Choice<'delivery'>
  /** What belongs to the owner: 我的询价. */
  own: string
  /** What a group has of it today: 询价需求. */
  demand: string
  /** On the button of a shared card. */
  invitation: string
  /** In the order hall, in the order of its tabs. */
  hall: { place: number, name: string, title: string, amount: string, publisher: string }
}

/** All that it knows about one kind. */
interface KnownKind extends Kind {
  tint: NonNullable<Kind['tint']>
  /** The message that brings it; its owner can change and close such a card. */
  message: number
  /** How others answer it: with a price, or by getting in touch. The owner reads prices on the card. */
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
      answered: '询价单',
      tells: { validity: '有效期' },
      greet: (goods, { category, model }) => `您好，您询问的${goods ? ` ${category && model && !model.includes(category) ? `${category}/` : ''}${goods}` : '产品'}，我这边有合适的价格，方便聊聊吗？`,
    },
    words: ['inquiry', 'inquiry_order'],
    answer: 'quote',
    goods: 'market',
    tells: { condition: '产品状态', validity: '截止日期' },
    asks: [],
    own: '我的询价',
    demand: '询价需求',
    invitation: '我要报价',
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
      answered: '求购信息',
      tells: { category: '需求品类', quantity: '数量要求', price: '价格要求' },
      greet: goods => `您好，我看到您的求购信息${goods && `：${goods}`}，我这边有相关资源，方便聊聊吗？`,
    },
    words: ['demand', 'purchase', 'buy', 'sourcing', 'source', 'buy_request', 'purchase_demand', 'demand_order', 'demand_card'],
    answer: 'contact',
    goods: 'category',
    tells: { price: '价格', delivery: '交付方式', validity: '有效期' },
    asks: ['delivery'],
    delivery: 'spot',
    own: '我的需求',
    demand: '求购需求',
    invitation: '去联系买家',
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
      answered: '商品信息',
      greet: (goods, { quantity }) => `您好，我想了解您的货源${goods || quantity ? `：${[goods, quantity].filter(Boolean).join('，')}` : ''}，怎么交易？`,
    },
    words: ['product', 'goods', 'commodity', 'store_product', 'product_order', 'product_card', 'goods_order', 'goods_card'],
    answer: 'contact',
    goods: 'path',
    tells: { price: '价格', origin: '货源地', delivery: '产品状态', condition: '成色', invoice: '发票', services: '服务', validity: '有效期' },
    asks: ['origin', 'price', 'invoice', 'delivery', 'condition', 'services'],
    own: '我的商品',
    demand: '商品信息',
    invitation: '去联系卖家',
    hall: { place: 3, name: '出售', title: '商品详情', amount: '商品数量', publisher: '供货方' },
  },
  other: {
    name: '卡片',
    title: '卡片信息',
    icon: IconOther,
    words: [],
    goods: 'category',
    tells: { validity: '有效期' },
    asks: [],
    own: '我的发布',
    demand: '其他需求',
    invitation: '查看详情',
    hall: { place: 0, name: '需求', title: '需求详情', amount: '数量', publisher: '采购方' },
  },
}

/** Those that people publish, in the order of tabs and buttons. */
export const cardKinds = (Object.keys(kinds) as AnyKind[]).filter(kind => kind !== 'other')

/** Others answer it with prices, which its owner reads on it. */
export const takesQuotes = (kind: AnyKind) => kinds[kind].answer === 'quote'

/** The kind whose cards come in messages of this type. */
export const kindOfMessage = (type: unknown) => cardKinds.find(kind => kinds[kind].message === Number(type))
export const kindOfOlderMessage = (type: unknown) => cardKinds.find(kind => kinds[kind].older?.message === Number(type))

/** Answers nothing for a word that names none of them. */
export function readCardKind(word: unknown) {
  const told = String(word ?? '').trim().toLowerCase()
  return cardKinds.find(kind => kind === told || kinds[kind].words.includes(told))
}
