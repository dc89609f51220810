import type { SupplyCardType } from '@/api/supply'
import type { CardContent } from './supply'

interface CardKind {
  name: string
  /** Prefix of the title, before the model. */
  prefix: string
  /** Type of the chat message that shows the card. */
  messageType: number
  /** Users choose the product from the market's list. For other kinds, they choose it from the category list. */
  usesMarketProducts?: boolean
  takesQuotes?: boolean
  /**
   * Further fields of the card, with their labels. The values of `delivery` are 现货 and 期货, in spite of its two
   * labels.
   */
  fieldLabels: { [Field in keyof CardContent]?: string }
}

export const cardKinds: Readonly<Record<SupplyCardType, CardKind>> = {
  inquiry: {
    name: '询价',
    prefix: '询价 ',
    messageType: 23,
    usesMarketProducts: true,
    takesQuotes: true,
    fieldLabels: {},
  },
  purchase: { name: '求购', prefix: '求购 ', messageType: 24, fieldLabels: { delivery: '交付方式' } },
  product: {
    name: '商品',
    prefix: '',
    messageType: 25,
    fieldLabels: {
      price: '价格',
      origin: '货源地',
      delivery: '产品状态',
      condition: '成色',
      invoice: '发票',
      services: '服务',
    },
  },
}

export const isCardKind = (word: string): word is SupplyCardType => Object.hasOwn(cardKinds, word)

export const mapCardKinds = <Value>(getValue: (kind: SupplyCardType) => Value) =>
  Object.fromEntries(
    Object.keys(cardKinds)
      .filter(isCardKind)
      .map(kind => [kind, getValue(kind)]),
  ) as Record<SupplyCardType, Value>
