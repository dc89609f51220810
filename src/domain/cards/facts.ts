import { firstNonEmptyText, readFlag, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { labelOf } from './choices'
import { normalizeSupplyConditionDisplay } from './condition'
import { kinds } from './kinds'
import type { AnyKind } from './kinds'
import { findFact, formatValue, readLines } from './lines'
import type { CardRow } from './lines'
import { formatSupplyCardPriceText, normalizeSupplyCardModelText, topLevel } from './texts'

/** What is known of the goods. Missing texts are empty. */
export interface CardFacts {
  category: string
  model: string
  description: string
  quantity: string
  /** As it was entered. */
  price: string
  tax: string
  origin: string
  delivery: string
  condition: string
  invoice: string
  services: string[]
}

/** Where each fact stands, the best place first. Every part of the server has its own names. */
const places = {
  category: ['demand_category', 'category_p_name', 'parent_category_name', 'market_category_name', /品类|分类/, 'category_name', 'category', 'tag'],
  model: ['requirement', 'config_requirement', 'config', 'market_product_name', 'product_name', 'model_name', 'model', 'product', /型号|配置/],
  quantity: ['quantity_requirement', 'quantity', 'supply_quantity', 'stock', 'inventory', 'num', 'count', 'amount', /数量|库存/],
  unit: ['unit', 'quantity_unit', 'supply_unit'],
  price: ['price_requirement', 'price', 'unit_price', 'budget', /价格|单价|预算/],
  tax: ['tax_type', 'tax', 'tax_text', /税/],
  origin: ['source_place', 'origin', 'goods_origin', 'location', 'city', /货源地|产地|所在地/],
  delivery: ['delivery_type', 'product_delivery_type', 'product_status_text', /交付|产品状态/],
  condition: ['product_status_label', 'product_status_name', 'condition_type', 'condition', 'product_status', 'quality', 'color', /成色/],
  invoice: ['invoice_type', 'invoice', /发票/],
} satisfies Record<string, (string | RegExp)[]>

export function readFacts(payload: Fields, kind: AnyKind): CardFacts {
  const { goods } = kinds[kind]
  const lines = readLines(payload)
  const find = (name: keyof typeof places) => findFact(payload, places[name], lines)
  const category = find('category')
  // In the list of categories the model is one, too.
  const model = find('model') || (goods === 'market' ? '' : firstNonEmptyText(...valuesOf(payload, 'category_name')))
  const [quantity, unit] = [find('quantity'), find('unit')]
  return {
    category: goods === 'path' ? topLevel(category) : category,
    model: goods === 'path' ? normalizeSupplyCardModelText(model, category) : model,
    description: readDescription(payload, lines),
    quantity: quantity.includes(unit) ? quantity : `${quantity} ${unit}`,
    price: find('price'),
    tax: labelOf('tax', find('tax')) || readTaxFlag(payload),
    origin: find('origin'),
    delivery: labelOf('delivery', find('delivery')),
    condition: normalizeSupplyConditionDisplay(find('condition')),
    invoice: labelOf('invoice', find('invoice')),
    services: readServices(payload, lines),
  }
}

/** An empty one of its own counts: then there is none. */
const readDescription = (payload: Fields, lines: CardRow[]) => 'description' in payload
  ? firstNonEmptyText(payload.description)
  : lines.find(({ label }) => label === '描述')?.value ?? ''

function readTaxFlag(payload: Fields) {
  const flag = valuesOf(payload, 'is_tax', 'tax_included').map(readFlag).find(known => known !== undefined)
  if (flag === undefined) return ''
  return flag ? '含税' : '未税'
}

function readServices(payload: Fields, lines: CardRow[]) {
  const services = valuesOf(payload, 'service_flags', 'services', 'service').find(Boolean) ?? lines.find(({ label }) => label === '服务')?.value
  return (Array.isArray(services) ? services : String(services ?? '').split(/[、,，|]/)).map(service => String(service).trim()).filter(Boolean)
}

/** The same as people read them. */
export function readRows(payload: Fields): CardRow[] {
  const rows = readLines(payload).map(({ label, value }) => ({ label, value: formatValue(label, value) })).filter(({ label, value }) => label && value)
  return 'description' in payload ? withDescription(rows, firstNonEmptyText(payload.description)) : rows
}

/** It stands right behind the model. */
function withDescription(rows: CardRow[], description: string) {
  const others = rows.filter((row, place) => row.label !== '描述' || place !== rows.findIndex(({ label }) => label === '描述'))
  if (!description) return others
  const model = others.findIndex(({ label }) => label === '型号')
  return others.toSpliced(model < 0 ? others.length : model + 1, 0, { label: '描述', value: description })
}

/** Whether a line of a card is its price, whatever that is called. */
export const isPriceLabel = (label: string, kind: AnyKind) => label === kinds[kind].tells.price || /价格|单价|预算/.test(label)

/** The price with its tax: 1.72万 含税. */
export function formatPriceLine({ price, tax }: CardFacts) {
  const text = formatSupplyCardPriceText(price)
  return !text || !tax || text.includes(tax) ? text : `${text} ${tax}`
}

/** Labels and values in the order in which people read them; what isn't known is left out. */
export function tellFacts(facts: CardFacts, kind: AnyKind, validity: string, tells: Readonly<Record<string, string>> = kinds[kind].tells): CardRow[] {
  const texts: Record<string, string> = { ...facts, price: formatPriceLine(facts), services: facts.services.join('、'), validity }
  return Object.entries({ category: '品类', model: '型号', description: '描述', quantity: '数量', ...tells })
    .map(([fact, label]) => ({ label, value: texts[fact]! }))
    .filter(({ value }) => value)
}
