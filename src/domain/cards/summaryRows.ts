import type { SupplyCardPayload } from '@/api/supply'
import { isSupplyConditionDisplayLabel, normalizeSupplyConditionDisplay } from './condition'
import { formatMoment } from './times'

/** A labelled text on a card. */
export interface CardRow {
  label: string
  value: string
}

/**
 * Summary rows are labelled texts that the server adds to a card. Their values keep the server's form. Labels lose
 * their colon, and 型号 / 描述 becomes 型号.
 */
export const readSummaryRows = ({ summary = [] }: Pick<SupplyCardPayload, 'summary'>): CardRow[] =>
  summary.map(({ label, value }) => ({
    label: label
      .trim()
      .replace(/型号\s*[/或]\s*描述/g, '型号')
      .replace(/\s*[:：]$/, ''),
    value: value.trim(),
  }))

/** Formats conditions and times for display. Other values stay unchanged. */
export function formatSummaryValue(label: string, value: string) {
  if (isSupplyConditionDisplayLabel(label)) return normalizeSupplyConditionDisplay(value)
  return /有效期|有效时间|截止|有效日期/.test(label) ? formatMoment(value) : value
}

/** Shown in place of a missing value. Some cards also contain it as a value. */
export const NOT_PROVIDED = '未填写'
