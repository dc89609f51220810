import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstPresent, valuesOf } from '@/domain/fields'
import { getFacts } from './card'
import type { SupplyCard } from './card'
import { codeOf, toValidity } from './choices'
import type { Choice, Validity } from './choices'
import type { CardKind } from './kinds'
import { normalizeSupplyCardPriceText, readAmount } from './texts'

/** What goods are filed under. */
export interface Category {
  id: Id
  code: string
  name: string
  /** Missing where they are asked for one category at a time. */
  models?: readonly Model[]
}

export interface Model {
  id: Id
  code: string
  name: string
  /** Somebody has added it. */
  isCustom?: boolean
  /** In what state such goods usually are. */
  condition?: string
}

/** A card as people fill it in, for all three kinds; each shows its own fields. */
export interface CardForm {
  category?: Category
  /** What was typed; the model that it names, if the list has it, stands beside. */
  modelText: string
  model?: Model
  description: string
  quantity: string
  origin: string
  price: string
  tax?: Choice<'tax'>
  invoice?: Choice<'invoice'>
  delivery?: Choice<'delivery'>
  condition?: Choice<'condition'>
  services: Choice<'services'>[]
  days: Validity
}

export const newForm = (kind: CardKind): CardForm => ({
  modelText: '',
  description: '',
  quantity: '',
  origin: '',
  price: '',
  tax: kind === 'product' ? 'tax_included' : undefined,
  services: [],
  days: 1,
})

export const digitsOf = (text: string) => text.replace(/\D/g, '')

/** A card that is changed or copied. `days` is for one that doesn't tell how long it is good for. */
export function toForm(card: SupplyCard, days: Validity = 1): CardForm {
  const { kind, payload } = card
  const facts = getFacts(card)
  const first = (...names: string[]) => firstPresent(...valuesOf(payload, ...names)) ?? ''
  const [categoryCode, modelCode] = [String(first('market_category_code', 'category_code')), String(first('market_product_code', 'product_code', 'model_code'))]
  const isInquiry = kind === 'inquiry' // it is filed in the market, the others in a list of their own
  return {
    category: { id: isInquiry ? categoryCode : first('category_pid', 'parent_category_id'), code: categoryCode, name: facts.category },
    modelText: facts.model,
    model: { id: isInquiry ? '' : first('category_id', 'model_id'), code: modelCode, name: facts.model, condition: firstNonEmptyText(...valuesOf(payload, 'product_status', 'condition_type')) },
    description: facts.description,
    quantity: digitsOf(facts.quantity),
    origin: facts.origin,
    price: normalizeSupplyCardPriceText(facts.price),
    tax: codeOf('tax', facts.tax),
    invoice: codeOf('invoice', facts.invoice),
    delivery: codeOf('delivery', facts.delivery),
    condition: codeOf('condition', facts.condition),
    services: (['warranty', 'shipping'] as const).filter(service => facts.services.some(text => codeOf('services', text) === service)),
    days: toValidity(first('valid_days', 'expire_days')) ?? days,
  }
}

/** A figure above 0, or words: 面议, 1.7万-1.8万. */
const isPrice = (price: string) => (readAmount(price) ?? Number(/[\p{L}1-9]/u.test(price))) > 0

export interface FormProblem {
  field: keyof CardForm
  text: string
}

/** What is missing or wrong, the first in the order of the fields. What can't be changed isn't looked at. */
export function findProblem(kind: CardKind, { category, model, quantity, price, tax }: CardForm, { locked = false, quantityRequired = true, unfiled = '' } = {}): FormProblem | undefined {
  const isInquiry = kind === 'inquiry'
  const isFiled = (place?: Category | Model) => Boolean(place?.name && (isInquiry ? place.code : place.id))
  if (!locked) {
    if (!isFiled(category)) return { field: 'category', text: unfiled || '请选择品类' }
    if (!isFiled(model)) return { field: 'modelText', text: unfiled || '请选择型号' }
    if (isInquiry && model!.code.toLowerCase() === category!.code.toLowerCase()) return { field: 'modelText', text: '型号信息已变化，请重新选择型号' }
  }
  if ((quantityRequired || digitsOf(quantity)) && !Number(digitsOf(quantity))) return { field: 'quantity', text: '请输入数量' }
  if (kind !== 'product') return undefined
  if (!price.trim()) return { field: 'price', text: '请输入价格' }
  if (!isPrice(price)) return { field: 'price', text: '价格须大于0' }
  if (!tax) return { field: 'tax', text: '请选择是否含税' }
}
