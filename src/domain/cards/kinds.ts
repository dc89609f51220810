import type { Component } from 'vue'
import type { SupplyCardType } from '@/api/supply'
import IconOther from '~icons/ph/note'
import IconProduct from '~icons/ph/package'
import IconInquiry from '~icons/ph/seal-question'
import IconPurchase from '~icons/ph/shopping-bag'
import type { Choice } from './choices'

/** 询价, 求购 and 商品. */
export type CardKind = SupplyCardType

/**
 * `other` is a kind that this app version doesn't know. Such a card only shows the rows that the server sends with it.
 */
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
  /** For legacy cards: those of earlier app versions, which can't be changed. */
  legacy?: {
    messageType: number
    title: string
    /** Title of the card when a message quotes it. */
    quotedTitle: string
    /** Labels on the moderation page, where they differ. */
    moderationLabels?: Partial<Record<FactName | 'category' | 'quantity', string>>
    /** First message to the publisher. `goods` is the model, or the category of a card without a model. */
    buildGreeting: (goods: string, facts: { category: string; model: string; quantity: string }) => string
  }
  /** Other names of the kind in the server's records. Links use the first one. */
  aliases: readonly string[]
  /** How other users respond: they send a quote, or contact the owner. Only quotes are shown on the card. */
  mainAction?: 'quote' | 'contact'
  /**
   * The list from which category and model are chosen. `market`: the market's products, which have codes. `category`:
   * supply categories, with ids for category and model. `path`: supply categories, but requests only have the model's
   * id, and the model's name begins with the category: GPU / RTX 4090.
   */
  catalog: 'market' | 'category' | 'path'
  /**
   * Labels of its facts, in display order. 产品状态 is the condition of the goods in an inquiry, but for a product it
   * tells whether they are in stock.
   */
  labels: Partial<Record<FactName, string>>
  /** Facts that the owner fills in, besides the validity. */
  formFields: readonly Exclude<FactName, 'validity'>[]
  /** Default for cards that are published from a group's chat, when the owner chooses no delivery. */
  defaultDelivery?: Choice<'delivery'>
  /** Label of the user's own cards: 我的询价. */
  ownLabel: string
  /** Label of a group's count of today's cards: 询价需求. */
  countLabel: string
  /** Button text on a shared card. */
  shareButtonText: string
  /** Texts in the order hall. Its tabs are sorted by `tabOrder`. */
  hall: { tabOrder: number; name: string; title: string; quantityLabel: string; publisherLabel: string }
}

/** A kind that users can publish. */
interface KnownKind extends Kind {
  tint: NonNullable<Kind['tint']>
  /** Message type of its current cards, which the owner can change and close. */
  messageType: number
  mainAction: 'quote' | 'contact'
}

export const kinds: Readonly<Record<CardKind, KnownKind> & { other: Kind }> = {
  inquiry: {
    name: '询价',
    title: '询价信息',
    icon: IconInquiry,
    tint: 'inquiry',
    messageType: 23,
    legacy: {
      messageType: 20,
      title: '询价单',
      quotedTitle: '询价单',
      moderationLabels: { validity: '有效期' },
      buildGreeting(goods, { category, model }) {
        const prefix = category && model && !model.includes(category) ? `${category}/` : ''
        return `您好，您询问的${goods ? ` ${prefix}${goods}` : '产品'}，我这边有合适的价格，方便聊聊吗？`
      },
    },
    aliases: ['inquiry', 'inquiry_order'],
    mainAction: 'quote',
    catalog: 'market',
    labels: { condition: '产品状态', validity: '截止日期' },
    formFields: [], // the condition belongs to the chosen model
    ownLabel: '我的询价',
    countLabel: '询价需求',
    shareButtonText: '我要报价',
    hall: { tabOrder: 2, name: '询价', title: '询价详情', quantityLabel: '需求数量', publisherLabel: '采购方' },
  },
  purchase: {
    name: '求购',
    title: '求购信息',
    icon: IconPurchase,
    tint: 'purchase',
    messageType: 24,
    legacy: {
      messageType: 21,
      title: '求购信息',
      quotedTitle: '求购信息',
      moderationLabels: { category: '需求品类', quantity: '数量要求', price: '价格要求' },
      buildGreeting: goods => `您好，我看到您的求购信息${goods && `：${goods}`}，我这边有相关资源，方便聊聊吗？`,
    },
    aliases: [
      'demand',
      'purchase',
      'buy',
      'sourcing',
      'source',
      'buy_request',
      'purchase_demand',
      'demand_order',
      'demand_card',
    ],
    mainAction: 'contact',
    catalog: 'category',
    labels: { price: '价格', delivery: '交付方式', validity: '有效期' },
    formFields: ['delivery'],
    defaultDelivery: 'spot',
    ownLabel: '我的需求',
    countLabel: '求购需求',
    shareButtonText: '去联系买家',
    hall: { tabOrder: 1, name: '求购', title: '求购详情', quantityLabel: '采购数量', publisherLabel: '采购方' },
  },
  product: {
    name: '商品',
    title: '商品信息',
    icon: IconProduct,
    tint: 'product',
    messageType: 25,
    legacy: {
      messageType: 22,
      title: '商品单（现货）',
      quotedTitle: '商品信息',
      buildGreeting(goods, { quantity }) {
        const details = [goods, quantity].filter(Boolean).join('，')
        return `您好，我想了解您的货源${details && `：${details}`}，怎么交易？`
      },
    },
    aliases: [
      'product',
      'goods',
      'commodity',
      'store_product',
      'product_order',
      'product_card',
      'goods_order',
      'goods_card',
    ],
    mainAction: 'contact',
    catalog: 'path',
    labels: {
      price: '价格',
      origin: '货源地',
      delivery: '产品状态',
      condition: '成色',
      invoice: '发票',
      services: '服务',
      validity: '有效期',
    },
    formFields: ['origin', 'price', 'invoice', 'delivery', 'condition', 'services'],
    ownLabel: '我的商品',
    countLabel: '商品信息',
    shareButtonText: '去联系卖家',
    hall: { tabOrder: 3, name: '出售', title: '商品详情', quantityLabel: '商品数量', publisherLabel: '供货方' },
  },
  other: {
    name: '卡片',
    title: '卡片信息',
    icon: IconOther,
    aliases: [],
    catalog: 'category',
    labels: { validity: '有效期' },
    formFields: [],
    ownLabel: '我的发布',
    countLabel: '其他需求',
    shareButtonText: '查看详情',
    hall: { tabOrder: 0, name: '需求', title: '需求详情', quantityLabel: '数量', publisherLabel: '采购方' },
  },
}

/** Kinds that users can publish, in the order of tabs and buttons. */
export const cardKinds = (Object.keys(kinds) as AnyKind[]).filter(kind => kind !== 'other')

/** Whether other users can send quotes. */
export const takesQuotes = (kind: AnyKind) => kinds[kind].mainAction === 'quote'

/** The kind of card in messages of this type. Current and legacy cards have different types. */
export const findCardKind = (messageType: unknown) =>
  cardKinds.find(kind => kinds[kind].messageType === Number(messageType))
export const findLegacyCardKind = (messageType: unknown) =>
  cardKinds.find(kind => kinds[kind].legacy?.messageType === Number(messageType))

/** Reads any of the names that the server uses for a kind. Undefined for an unknown name. */
export function readCardKind(value: unknown) {
  const name = String(value ?? '')
    .trim()
    .toLowerCase()
  return cardKinds.find(kind => kind === name || kinds[kind].aliases.includes(name))
}
