import type { SupplyCardPayload } from '@/api/supply'
import { firstNonEmptyText, isRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { isSupplyConditionDisplayLabel, normalizeSupplyConditionDisplay } from './condition'
import { formatMoment } from './times'

/** A line of a card. */
export interface CardRow {
  label: string
  value: string
}

/** The lines that a card brings along, as the server wrote them. */
export const readLines = ({ summary = [] }: Pick<SupplyCardPayload, 'summary'>): CardRow[] => summary.map(({ label, value }) => ({
  label: label.trim().replace(/型号\s*[/或]\s*描述/g, '型号').replace(/\s*[:：]$/, ''),
  value: value.trim(),
}))

export function formatValue(label: string, value: string) {
  if (isSupplyConditionDisplayLabel(label)) return normalizeSupplyConditionDisplay(value)
  return /有效期|有效时间|截止|有效日期/.test(label) ? formatMoment(value) : value
}

export const NOTHING = '未填写'

/** The lines of a record that has no type. */
export const readUntypedLines = (record: unknown) => (valuesOf(record, 'summary', 'summary_list', 'fields', 'items').find(Array.isArray) ?? []).filter(isRecord)
  .map(line => ({ label: firstNonEmptyText(line.label, line.name, line.title, line.key), value: firstNonEmptyText(line.value, line.text, line.content) }))

/** The first of these places in such a record that says anything: a field, in both of the server's spellings, or a line whose label fits. */
export function findFact(record: Fields, places: readonly (string | RegExp)[]) {
  const lines = readUntypedLines(record)
  for (const place of places) {
    const text = typeof place === 'string' ? firstNonEmptyText(...valuesOf(record, place)) : lines.find(({ label, value }) => value && place.test(label))?.value
    if (text && text !== NOTHING) return text
  }
  return ''
}
