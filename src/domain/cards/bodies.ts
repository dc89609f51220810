import type { Id } from '@/api/parameters'
import type { NewSupplyCard, SupplyCardContent, SupplyCardEdit, SupplyCardForward, SupplyCardGoods } from '@/api/supply'
import type { Fields } from '@/domain/fields'
import { expandTypedNumber, parseTypedNumber } from '@/platform/typedNumber'
import { getFacts } from './card'
import type { SupplyCard } from './card'
import { labelOf, toValidity } from './choices'
import type { Validity } from './choices'
import { normalizeQuantity, toForm } from './form'
import type { CardForm } from './form'
import { kinds } from './kinds'
import type { AnyKind, FactName } from './kinds'
import { normalizeSupplyCardModelText } from './texts'

/** The server expects numeric ids as numbers. */
const toNumericId = (value?: Id) => (Number(value) > 0 ? Number(value) : (value ?? ''))

/** Editable content of a card, with the server's field names and labels. */
function buildContent(kind: AnyKind, form: CardForm): SupplyCardContent {
  const fieldsByFact: Record<Exclude<FactName, 'validity'>, Partial<SupplyCardContent>> = {
    origin: { source_place: form.origin.trim() },
    price: { price: expandTypedNumber(form.price.trim()), tax_type: labelOf('tax', form.tax) },
    invoice: { invoice_type: labelOf('invoice', form.invoice) },
    delivery: { delivery_type: labelOf('delivery', form.delivery) },
    condition: { condition_type: labelOf('condition', form.condition) },
    // Always in the same order: selecting them in another order is no change.
    services: {
      service_flags: (['warranty', 'shipping'] as const)
        .filter(service => form.services.includes(service))
        .map(service => labelOf('services', service)),
    },
  }
  const commonFields = {
    description: form.description.trim(),
    quantity: normalizeQuantity(form.quantity),
    valid_days: form.days,
  }
  return Object.assign(commonFields, ...kinds[kind].formFields.map(fact => fieldsByFact[fact])) as SupplyCardContent
}

/**
 * Category and model, and the condition of a market product, for which the form has no field of its own. A copy of a
 * card can't change them.
 */
function buildGoods(
  kind: AnyKind,
  { category, model }: CardForm,
): SupplyCardGoods & Pick<SupplyCardContent, 'condition_type'> {
  const { catalog } = kinds[kind]
  // With the catalog `path`, the model's id implies the category.
  if (catalog !== 'market')
    return {
      ...(catalog === 'category' && { category_pid: toNumericId(category?.id) }),
      category_id: toNumericId(model?.id),
    }
  const condition = model?.condition ?? ''
  return {
    market_category_code: category?.code,
    market_category_name: category?.name,
    market_product_code: model?.code,
    market_product_name: model?.name,
    condition_type: condition, // the server has two fields for the condition
    product_status: condition,
  }
}

export const buildPublishBody = <Kind extends AnyKind>(
  kind: Kind,
  form: CardForm,
  group_id: Id,
): Omit<NewSupplyCard, 'card_type'> & { card_type: Kind } => ({
  group_id: toNumericId(group_id),
  card_type: kind,
  ...buildGoods(kind, form),
  ...buildContent(kind, form),
})

/** The text by which two values of a field are compared. The prices 1.2万, 12,000元 and 12000 are equal. */
function toComparable(name: string, value: unknown) {
  if (name === 'price') return String(parseTypedNumber(String(value))?.toFixed(2) ?? value)
  return Array.isArray(value) ? value.join('、') : String(value)
}

const isSameValue = (name: string, one: unknown, other: unknown) =>
  toComparable(name, one) === toComparable(name, other)

/** The fields of `content` that are different in `other`, or missing there. */
function pickDifferent(content: Partial<SupplyCardContent>, other: Partial<SupplyCardContent>) {
  const otherFields: Fields = { ...other }
  const differentEntries = Object.entries(content).filter(
    ([name, value]) => !isSameValue(name, value, otherFields[name]),
  )
  return Object.fromEntries(differentEntries) as Partial<SupplyCardContent>
}

/** Only the changed fields. The others stay untouched on the server, such as values that the form can't represent. */
export const getChangedContent = (kind: AnyKind, before: CardForm, after: CardForm) =>
  pickDifferent(buildContent(kind, after), buildContent(kind, before))

/**
 * Complete content of a copy, including unchanged fields: a user's own card can differ from group to group, and the
 * request doesn't say which of its entries was copied. Values that the form can't represent keep the card's own text.
 */
export function buildCopyContent(card: SupplyCard, before: CardForm, after: CardForm): Partial<SupplyCardContent> {
  const { tax, invoice, delivery, condition, services } = getFacts(card)
  const cardTexts: Fields = { tax_type: tax, invoice_type: invoice, delivery_type: delivery, condition_type: condition }
  const currentContent = Object.entries(buildContent(card.kind, before)).map(([name, value]) => {
    if (name === 'service_flags') return [name, services]
    return [name, value || cardTexts[name] || '']
  })
  return {
    ...(Object.fromEntries(currentContent) as Partial<SupplyCardContent>),
    ...getChangedContent(card.kind, before, after),
  }
}

/** The fields of `content` that a card has otherwise. `defaultDays` is for a card without a validity. */
export function getDifferentContent(card: SupplyCard, content: Partial<SupplyCardContent>, defaultDays: Validity) {
  const form = toForm(card, defaultDays)
  return pickDifferent(content, buildCopyContent(card, form, form))
}

/** Name of the goods, for finding the card again after a lost reply. */
export const getGoodsName = ({ category, model, modelText }: CardForm) =>
  normalizeSupplyCardModelText(model?.name || modelText, category?.name)

/** Whether a card has the content of a request body. A card without a validity matches any. */
export function matchesBody(card: SupplyCard, body: Partial<SupplyCardContent>) {
  const content = buildContent(card.kind, toForm(card, toValidity(body.valid_days)))
  const bodyFields: Fields = { ...body }
  return Object.entries(content).every(([name, value]) => {
    const expected = bodyFields[name]
    return expected === undefined || isSameValue(name, expected, value)
  })
}

/** For 关闭 and 去联系, which send no content. */
export const buildEntryBody = ({ cardId, entryId }: SupplyCard) => ({ card_id: cardId, entry_id: entryId })

/** Description and quantity are always sent, other fields only if they have changed. */
export const buildEditBody = (card: SupplyCard, before: CardForm, after: CardForm): SupplyCardEdit => ({
  ...buildEntryBody(card),
  description: after.description.trim(),
  quantity: normalizeQuantity(after.quantity),
  ...getChangedContent(card.kind, before, after),
})

interface Forward {
  card: Pick<SupplyCard, 'cardId' | 'entryId'>
  groupIds: readonly Id[]
  isOwner: boolean
  /** Required: without it the server takes the validity of another copy. */
  days: number
  /** Complete content, from `buildCopyContent`. Without it the server copies the card's own. */
  content?: Partial<SupplyCardContent>
}

export function buildForwardBody({ card, groupIds, isOwner, days, content }: Forward): SupplyCardForward {
  const groupIdsByText = new Map(groupIds.map(id => [String(id), id])) // 5 and '5' are the same group
  return {
    card_id: card.cardId,
    ...(!isOwner && { source_entry_id: card.entryId }), // the server requires it for cards of other users
    group_ids: [...groupIdsByText.values()],
    valid_days: days,
    ...content,
  }
}
