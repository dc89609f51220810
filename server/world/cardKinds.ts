import type { SupplyCardType } from '@/api/supply'
import type { CardContent } from './supply'

interface CardKind {
  name: string
  /** Before the model in its title. */
  prefix: string
  /** The type of the message that brings it. */
  message: number
  /** Its goods are named by the market's codes, not by those of the list of categories. */
  isMarket?: boolean
  takesQuotes?: boolean
  /** What it says besides what they are, how many and until when, with its labels. */
  tells: { [Field in keyof CardContent]?: string }
}

export const cardKinds: Readonly<Record<SupplyCardType, CardKind>> = {
  inquiry: { name: '询价', prefix: '询价 ', message: 23, isMarket: true, takesQuotes: true, tells: {} },
  purchase: { name: '求购', prefix: '求购 ', message: 24, tells: { delivery: '交付方式' } },
  product: { name: '商品', prefix: '', message: 25, tells: { price: '价格', origin: '货源地', delivery: '产品状态', condition: '成色', invoice: '发票', services: '服务' } },
}

export const isCardKind = (word: string): word is SupplyCardType => Object.hasOwn(cardKinds, word)

export const ofEachKind = <Value>(tell: (kind: SupplyCardType) => Value) =>
  Object.fromEntries(Object.keys(cardKinds).filter(isCardKind).map(kind => [kind, tell(kind)])) as Record<SupplyCardType, Value>
