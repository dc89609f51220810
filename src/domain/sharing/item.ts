import { buildMarketCardPayload } from './marketCard'
import type { SharedListing } from './marketCard'

/** What is shared, as a message has it. */
export interface SharedItem {
  type: number
  content: string | number
}

type Query = Partial<Record<keyof SharedListing | 'productId' | 'presellId' | 'combinationId', string>>

/** A listing, or something from the mall. Answers nothing for an address that names neither. */
export function readItem(query: Query): SharedItem | undefined {
  if (query.type) return query.spId?.trim() ? { type: query.type === '1' ? 9 : 10, content: JSON.stringify(buildMarketCardPayload(query)) } : undefined
  const goods = [[7, query.presellId], [8, query.combinationId], [4, query.productId]] as const
  for (const [type, id] of goods) {
    const content = Number.parseInt(id ?? '', 10)
    if (content > 0) return { type, content }
  }
  return undefined
}
