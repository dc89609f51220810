import type { CardKind } from '@/domain/cards/kinds'
import { firstPresent, isRecord, valuesOf } from '@/domain/fields'

/** How many cards of each kind came into a group today. */
type DemandCounts = Record<CardKind, number>

export const noDemand: DemandCounts = { inquiry: 0, purchase: 0, product: 0 }

const names: Record<CardKind, string[]> = {
  inquiry: ['inquiry', 'inquiry_count', 'quote', 'quote_count', 'inquiry_num', 'enquiry', 'enquiry_count', 'ask_count', 'xunjia_count', 'quote_demand_count'],
  purchase: ['demand', 'demand_count', 'demand_num', 'purchase', 'purchase_count', 'purchase_num', 'buy', 'buy_count', 'buy_num', 'sourcing', 'sourcing_count', 'sourcing_num', 'source', 'source_count', 'source_num', 'seek_source_count', 'find_source_count', 'xunyuan_count', 'source_demand_count'],
  product: ['product', 'product_count', 'product_num', 'product_info_count', 'goods', 'goods_count', 'goods_num', 'commodity', 'commodity_count', 'commodity_num'],
}

/** Answers nothing for a record that tells no count at all. */
export function readCounts(data: unknown): DemandCounts | undefined {
  const holders = [...valuesOf(data, 'today_demand_stats', 'supply_stats', 'stats', 'today_stats', 'demand_stats'), data].filter(isRecord)
  for (const holder of holders) {
    const read = (kind: CardKind) => firstPresent(...valuesOf(holder, ...names[kind]))
    const found = { inquiry: read('inquiry'), purchase: read('purchase'), product: read('product') }
    if (Object.values(found).every(count => count === undefined)) continue
    const toCount = (value: unknown) => Math.max(0, Math.floor(Number(value ?? 0)) || 0)
    return { inquiry: toCount(found.inquiry), purchase: toCount(found.purchase), product: toCount(found.product) }
  }
}
