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

/**
 * By fact: the labels under which the card's summary has it. The summary is a list of labelled texts from the server.
 */
const summaryLabels: Record<string, RegExp> = {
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
const holdsFact = (label: string, fact: string, kind: AnyKind) =>
  summaryLabels[fact]!.test(label) || label === kinds[kind].labels[fact as FactName]

/** Reads the goods' facts from the card's own fields. If one is missing, the summary may have it. */
export function readFacts(
  card: SupplyGoodsFacts & Pick<SupplyCardPayload, 'summary' | 'tag'>,
  kind: AnyKind,
): CardFacts {
  const hasCategoryPath = kinds[kind].catalog === 'path' // category and model are paths: GPU / RTX 4090
  const summaryRows = readSummaryRows(card).filter(({ value }) => value && value !== NOT_PROVIDED)
  const findInSummary = (fact: string) => summaryRows.find(({ label }) => holdsFact(label, fact, kind))?.value ?? ''
  const findFact = (fact: string, fieldValue = '') => fieldValue.trim().replace(NOT_PROVIDED, '') || findInSummary(fact)
  const category = findFact('category', card.market_category_name) || card.tag?.trim() || ''
  const topCategory = getTopLevel(category)
  const model = findFact('model', card.market_product_name)
  const quantity = findFact('quantity', card.quantity)
  const { unit = '' } = card
  return {
    category: hasCategoryPath ? topCategory : category,
    // Some cards only have the model's path, which then is their category as well.
    model: hasCategoryPath
      ? normalizeSupplyCardModelText(normalizeSupplyCardModelText(model, category), topCategory)
      : model,
    // An empty description counts: the owner has left it out.
    description: card.description?.trim() ?? findInSummary('description'),
    quantity: !quantity || quantity.includes(unit) ? quantity : `${quantity} ${unit}`,
    price: findFact('price', card.price),
    tax: labelOf('tax', findFact('tax', card.tax_type)) || readTaxFlag(card),
    origin: findFact('origin', card.source_place),
    delivery: labelOf('delivery', findFact('delivery', card.delivery_type)),
    condition: normalizeSupplyConditionDisplay(findFact('condition', card.condition_type)),
    invoice: labelOf('invoice', findFact('invoice', card.invoice_type)),
    services: card.service_flags?.length
      ? card.service_flags
      : findInSummary('services')
          .split(/[、,，|]/)
          .filter(Boolean),
  }
}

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
  return Object.entries({ category: '品类', model: '型号', description: '描述', quantity: '数量', ...labels })
    .map(([fact, label]) => ({ label, value: texts[fact]! }))
    .filter(({ value }) => value)
}

/** Rows of a legacy card: its known facts, then the summary rows that hold none of them. */
export function buildLegacyRows(card: SupplyCardPayload, facts: CardFacts, kind: AnyKind, validity: string) {
  const shownFacts = ['category', 'model', 'description', 'quantity', ...Object.keys(kinds[kind].labels)]
  return [
    ...buildFactRows(facts, kind, validity),
    ...readDisplayRows(card).filter(({ label }) => !shownFacts.some(fact => holdsFact(label, fact, kind))),
  ]
}
