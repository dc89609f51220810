import { parseRecord } from '@/domain/fields'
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
