import type { Id } from '@/api/parameters'
import { isMistypedNumber, parseTypedNumber } from '@/platform/typedNumber'
import { getRequiredFieldError } from '@/screen/getRequiredFieldError'
import { getFacts } from './card'
import type { SupplyCard } from './card'
import { codeOf, toValidity } from './choices'
import type { Choice, Validity } from './choices'
import { kinds } from './kinds'
import type { AnyKind } from './kinds'
import { normalizeSupplyCardPriceText } from './texts'

export interface Category {
  id: Id
  code: string
  name: string
  /** Missing when the server sends models for one category at a time. */
  models?: readonly Model[]
}

export interface Model {
  id: Id
  code: string
  name: string
  /** Added by a user. */
  isCustom?: boolean
  /** Usual condition of such goods. */
  condition?: string
}

/** Form values of a card. Each kind shows some of the fields. */
export interface CardForm {
  category?: Category
  /** Typed text. `model` holds the known model with this name, if there is one. */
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

export const createEmptyForm = (kind: AnyKind): CardForm => ({
  modelText: '',
  description: '',
  quantity: '',
  origin: '',
  price: '',
  tax: kinds[kind].formFields.includes('price') ? 'tax_included' : undefined,
  services: [],
  days: 1,
})

/** Turns 1,000台 into 1000 and 08 into 8. Text that isn't one number stays unchanged. */
export const normalizeQuantity = (text: string) => String(parseTypedNumber(text) ?? text.trim())

/**
 * The quantity on a card can also have other units: 6节点 becomes 6. Multiples such as 6万 and ranges are left to
 * `normalizeQuantity`.
 */
const readCardQuantity = (text: string) =>
  normalizeQuantity(text.replace(/(?<=^[\d,]+)\s*[^\d百千万亿kw.,~～–—-][^\d]*$/i, ''))

/** Form values for changing or copying a card. `defaultDays` is for a card without a validity. */
export function toForm(card: SupplyCard, defaultDays: Validity = 1): CardForm {
  const { kind, payload } = card
  const facts = getFacts(card)
  const {
    market_category_code: categoryCode = '',
    market_product_code: modelCode = '',
    category_pid = '',
    category_id = '',
  } = payload
  // Cards store its models by code; otherwise the model is a subcategory, and `category_id` is its id.
  const isMarket = kinds[kind].catalog === 'market'
  return {
    category: { id: isMarket ? categoryCode : category_pid, code: categoryCode, name: facts.category },
    modelText: facts.model,
    model: {
      id: isMarket ? '' : category_id,
      code: modelCode,
      name: facts.model,
      condition: payload.product_status || payload.condition_type || '',
    },
    description: facts.description,
    quantity: readCardQuantity(facts.quantity),
    origin: facts.origin,
    price: normalizeSupplyCardPriceText(facts.price),
    tax: codeOf('tax', facts.tax),
    invoice: codeOf('invoice', facts.invoice),
    delivery: codeOf('delivery', facts.delivery),
    condition: codeOf('condition', facts.condition),
    services: (['warranty', 'shipping'] as const).filter(service =>
      facts.services.some(text => codeOf('services', text) === service),
    ),
    days: toValidity(payload.valid_days) ?? defaultDays,
  }
}

/** A price can also be text: 面议, 1.7万-1.8万. */
const isPrice = (price: string) =>
  parseTypedNumber(price) !== undefined || (/[\p{L}1-9]/u.test(price) && !isMistypedNumber(price))

function getPriceError(price: string) {
  const error = getRequiredFieldError(price, isPrice, '请输入价格', '请填写正确的价格')
  if (error) return error
  const amount = parseTypedNumber(price) // undefined for a text
  return amount === undefined || amount > 0 ? '' : '价格须大于0'
}

function getQuantityError(quantity: string, isRequired: boolean) {
  if (!quantity.trim()) return isRequired ? '请输入数量' : ''
  const count = parseTypedNumber(quantity)
  if (count === 0) return '数量须大于0'
  return count && count > 0 && Number.isInteger(count) ? '' : '请填写正确的数量'
}

/** Form values as typed, with the category as a name. `useModelSelection` finds the records. */
export type CardFormFields = Omit<CardForm, 'category' | 'model'> & { category: string }

export const toFormFields = ({ category, model: _model, ...form }: CardForm): CardFormFields => ({
  ...form,
  category: category?.name ?? '',
})

/**
 * Error text for each field, in display order; empty when valid. With `isModelFixed`, the category and the model aren't
 * checked. `missingGoodsError` is the text for both if they are missing.
 */
export function getFormErrors(
  kind: AnyKind,
  { category, modelText, quantity, price, tax }: CardFormFields,
  { isModelFixed = false, quantityRequired = true, missingGoodsError = '' } = {},
) {
  const hasPrice = kinds[kind].formFields.includes('price')
  return {
    category: isModelFixed || category ? '' : missingGoodsError || '请选择品类',
    modelText: isModelFixed || modelText.trim() ? '' : missingGoodsError || '请选择型号',
    quantity: getQuantityError(quantity, quantityRequired),
    price: hasPrice ? getPriceError(price) : '',
    tax: !hasPrice || tax ? '' : '请选择是否含税',
  }
}
