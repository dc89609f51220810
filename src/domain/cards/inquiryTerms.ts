import type { CardFacts } from './facts'
import { NOT_PROVIDED } from './summaryRows'
import type { CardRow } from './summaryRows'

/** What a quote on an inquiry is for. */
export interface InquiryTerms {
  /** The goods, and everything that the owner can change. A row without a value isn't shown. */
  rows: readonly CardRow[]
  /** With the same version, the rows mean the same, even if they are worded in another way. */
  version?: string
}

interface ChangedRow extends CardRow {
  /** The value for which the user has typed their quote. */
  before: string
}

/**
 * Without a condition or a validity, these rows are missing: the order hall doesn't have them, but shares its drafts
 * with the chats.
 */
export const getInquiryRows = (
  { category, model, description, condition, quantity }: CardFacts,
  validity = '',
): CardRow[] => [
  { label: '品类', value: category || NOT_PROVIDED },
  { label: '需求', value: model || NOT_PROVIDED },
  { label: '描述', value: description },
  ...(condition ? [{ label: '产品状态', value: condition }] : []),
  { label: '数量', value: quantity || NOT_PROVIDED },
  ...(validity ? [{ label: '截止日期', value: validity }] : []),
]

/** Rows that only one side has aren't compared. */
export function getChangedRows(before: InquiryTerms, now: InquiryTerms): ChangedRow[] {
  if (now.version && now.version === before.version) return []
  return now.rows
    .map(row => ({ ...row, before: before.rows.find(({ label }) => label === row.label)?.value ?? row.value }))
    .filter(row => row.value !== row.before)
}

/** Characters. Longer values are only shown in the form. */
const MAX_SHORT_VALUE = 12

/** 数量由100张改为5张，描述已修改 */
export const describeChangedRows = (rows: readonly ChangedRow[]) =>
  rows
    .map(({ label, before, value }) => {
      const isShort = [before, value].every(text => text && text.length <= MAX_SHORT_VALUE)
      return isShort ? `${label}由${before}改为${value}` : `${label}已${value ? '修改' : '删除'}`
    })
    .join('，')
