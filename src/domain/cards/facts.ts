import type { SupplyCardPayload, SupplyGoodsFacts } from '@/api/supply'
import { labelOf } from './choices'
import { normalizeSupplyConditionDisplay } from './condition'
import { kinds } from './kinds'
import type { AnyKind, FactName } from './kinds'
import { formatSummaryValue, NOT_PROVIDED, readSummaryRows } from './summaryRows'
import type { CardRow } from './summaryRows'
import { formatSupplyCardPriceText, getTopLevel, normalizeSupplyCardModelText } from './texts'

/** Facts about the goods. Missing texts are empty. */
export interface CardFacts {
  category: string
  model: string
  description: string
  quantity: string
  /** As entered by the owner. */
  price: string
  tax: string
  origin: string
  delivery: string
  condition: string
  invoice: string
  services: string[]
}

/** Labels of the facts that all kinds of cards have, in display order. `kinds` has those of the others. */
const commonLabels = { category: '品类', model: '型号', description: '描述', quantity: '数量' }

type Fact = keyof typeof commonLabels | FactName | 'tax'

/** How the card's summary can label each fact. The summary is a list of labelled texts from the server. */
const summaryLabels: Record<Fact, RegExp> = {
  category: /品类|分类/,
  model: /型号|配置|^(产品|商品)(名称)?$/,
  description: /描述/,
  quantity: /数量|库存/,
  price: /价格|单价|预算/,
  tax: /税/,
  origin: /货源地|产地|所在地/,
  delivery: /交付|产品状态/, // 产品状态 of a product tells whether it is in stock
  condition: /成色/,
  invoice: /发票/,
  services: /服务/,
  validity: /有效|截止/,
}

/**
 * Whether a summary row holds the fact. The kind's own label counts too: only in an inquiry, 产品状态 is the condition
 * of the goods.
 */
function holdsFact(label: string, fact: Fact, kind: AnyKind) {
  const ownLabels: Partial<Record<Fact, string>> = kinds[kind].labels
  return summaryLabels[fact].test(label) || label === ownLabels[fact]
}

/** Reads the goods' facts from the card's own fields. If one is missing, the summary may have it. */
export function readFacts(
  card: SupplyGoodsFacts & Pick<SupplyCardPayload, 'summary' | 'tag'>,
  kind: AnyKind,
): CardFacts {
  const summaryRows = readSummaryRows(card).filter(({ value }) => value && value !== NOT_PROVIDED)
  const findInSummary = (fact: Fact) => summaryRows.find(({ label }) => holdsFact(label, fact, kind))?.value ?? ''
  const findFact = (fact: Fact, fieldValue = '') => fieldValue.trim().replace(NOT_PROVIDED, '') || findInSummary(fact)

  const category = findFact('category', card.market_category_name) || card.tag?.trim() || ''
  const model = findFact('model', card.market_product_name)
  return {
    ...(kinds[kind].catalog === 'path' ? splitCategoryPath(category, model) : { category, model }),
    // An empty description counts: the owner has left it out.
    description: card.description?.trim() ?? findInSummary('description'),
    quantity: addUnit(findFact('quantity', card.quantity), card.unit),
    price: findFact('price', card.price),
    tax: labelOf('tax', findFact('tax', card.tax_type)) || readTaxFlag(card),
    origin: findFact('origin', card.source_place),
    delivery: labelOf('delivery', findFact('delivery', card.delivery_type)),
    condition: normalizeSupplyConditionDisplay(findFact('condition', card.condition_type)),
    invoice: labelOf('invoice', findFact('invoice', card.invoice_type)),
    services: card.service_flags?.length ? card.service_flags : splitServices(findInSummary('services')),
  }
}

/**
 * For kinds whose category and model can be paths. With GPU / RTX 4090, the category is GPU and the model is RTX 4090.
 * Some cards have this path in both fields, so the model also loses the top category alone.
 */
function splitCategoryPath(category: string, model: string) {
  const topCategory = getTopLevel(category)
  const modelInCategory = normalizeSupplyCardModelText(model, category)
  return { category: topCategory, model: normalizeSupplyCardModelText(modelInCategory, topCategory) }
}

const addUnit = (quantity: string, unit = '') =>
  !quantity || quantity.includes(unit) ? quantity : `${quantity} ${unit}`

const splitServices = (text: string) => text.split(/[、,，|]/).filter(Boolean)

function readTaxFlag({ is_tax }: SupplyGoodsFacts) {
  if (is_tax === undefined) return ''
  return is_tax ? '含税' : '未税'
}

/** Summary rows with display texts. */
export function readDisplayRows(card: SupplyCardPayload): CardRow[] {
  const rows = readSummaryRows(card)
    .map(({ label, value }) => ({ label, value: formatSummaryValue(label, value) }))
    .filter(({ label, value }) => label && value)
  return card.description === undefined ? rows : replaceDescription(rows, card.description.trim())
}

/** Removes the row of the old description, and puts the new one right after the model. An empty one gets no row. */
function replaceDescription(rows: CardRow[], description: string) {
  const previousIndex = rows.findIndex(({ label }) => label === '描述')
  const others = rows.filter((_, index) => index !== previousIndex)
  if (!description) return others
  const modelIndex = others.findIndex(({ label }) => label === '型号')
  return others.toSpliced(modelIndex < 0 ? others.length : modelIndex + 1, 0, { label: '描述', value: description })
}

/** Whether a row holds the price, under any label. */
export const isPriceLabel = (label: string, kind: AnyKind) => holdsFact(label, 'price', kind)

/** The price with its tax: 1.72万 含税. */
export function formatPriceLine({ price, tax }: CardFacts) {
  const text = formatSupplyCardPriceText(price)
  return !text || !tax || text.includes(tax) ? text : `${text} ${tax}`
}

/** Labelled rows in display order, without unknown facts. */
export function buildFactRows(
  facts: CardFacts,
  kind: AnyKind,
  validity: string,
  labels: Readonly<Record<string, string>> = kinds[kind].labels,
): CardRow[] {
  const texts: Record<string, string> = {
    ...facts,
    price: formatPriceLine(facts),
    services: facts.services.join('、'),
    validity,
  }
  return Object.entries({ ...commonLabels, ...labels })
    .map(([fact, label]) => ({ label, value: texts[fact]! }))
    .filter(({ value }) => value)
}

/** Rows of a legacy card: its known facts, then the summary rows that hold none of them. */
export function buildLegacyRows(card: SupplyCardPayload, facts: CardFacts, kind: AnyKind, validity: string) {
  const shownFacts = Object.keys({ ...commonLabels, ...kinds[kind].labels }) as Fact[]
  const otherRows = readDisplayRows(card).filter(({ label }) => !shownFacts.some(fact => holdsFact(label, fact, kind)))
  return [...buildFactRows(facts, kind, validity), ...otherRows]
}
