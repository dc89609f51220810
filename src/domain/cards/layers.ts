import { firstPresent, parseRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

const DEEPEST = 4

/**
 * What a record says together with the records that it holds under these names, as one. An inner one knows better than
 * the one around it, and a later name better than an earlier one.
 */
export function mergeLayers(record: unknown, names: readonly string[]): Fields {
  const merged: Fields = {}
  const seen = new Set<Fields>()

  function add(value: unknown, depth: number) {
    const layer = parseRecord(value)
    if (!layer || seen.has(layer) || depth > DEEPEST) return
    seen.add(layer)
    Object.assign(merged, layer)
    for (const name of names) if (name in layer) add(layer[name], depth + 1)
  }

  add(record, 0)
  return merged
}

const liveLayers = ['data', 'card', 'content_snapshot', 'contentSnapshot', 'card_payload', 'cardPayload', 'supply_card_v2', 'supplyCardV2', 'msn']
const olderLayers = ['data', 'card_data', 'cardData', 'card_payload', 'cardPayload', 'inquiryCard', 'inquiry_card', 'supply_card', 'supplyCard', 'supply', 'supply_info', 'supplyInfo', 'msn', 'plainText', 'plain_text']

/** The merged record without what it was merged from: reading it once more gives the same. */
function flatten(record: unknown, layers: readonly string[]) {
  const payload = mergeLayers(record, layers)
  for (const name of layers) delete payload[name]
  return payload
}

export const readLivePayload = (record: unknown) => flatten(record, liveLayers)
export const readOlderPayload = (record: unknown) => flatten(record, olderLayers)

/** Rises with every change of a card. */
export const revisionOf = (payload: Fields) => Math.max(0, Number(firstPresent(...valuesOf(payload, 'entry_revision'))) || 0)
