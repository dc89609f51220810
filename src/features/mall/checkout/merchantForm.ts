import type { FormItemKind, FormItemRecord } from '@/api/orders'
import { isMobileValue } from '@/api/mobile'
import { getServerTime } from '@/platform/serverTime'
import { formatClock, formatDate } from '@/ui/formatTime'

/** Kinds of text fields, as the server numbers them. */
export const textKinds = { any: 0, mobile: 1, identityCard: 2, email: 3, positiveNumber: 4 } as const

/** A field of a shop's own form with its value: a text, two dates, or pictures. */
export interface FormItem {
  kind: FormItemKind
  key: string
  label: string
  required: boolean
  placeholder: string
  options: string[]
  /** One of `textKinds`, if the field is a text. */
  textKind: number
  maxPictures: number
  value: string | string[]
  /** Some pictures are being uploaded, or have failed. */
  uploading?: boolean
  failed?: boolean
}

/** Reads the fields of a shop's form, in the shop's order. */
export const readForm = (records: Record<string, FormItemRecord>, now = getServerTime()): FormItem[] =>
  Object.values(records)
    .sort((one, other) => one.timestamp - other.timestamp)
    .map(record => ({
      kind: record.name,
      key: record.key,
      label: record.titleConfig.value,
      required: record.titleShow.val,
      placeholder: record.tipConfig?.value ?? '',
      options: (record.wordsConfig?.list ?? []).map(({ val }) => val),
      // For dates and times, `tabVal` means something else: see `getDefaultTimes`.
      textKind: record.valConfig?.tabVal ?? textKinds.any,
      maxPictures: record.numConfig?.val ?? 9,
      value: getDefaultValue(record, now),
    }))

function getDefaultValue(
  { name, valConfig, wordsConfig, defaultValConfig }: FormItemRecord,
  now: number,
): string | string[] {
  switch (name) {
    case 'texts':
      return defaultValConfig?.value ?? ''
    case 'radios':
      return wordsConfig?.list[0]?.val ?? ''
    case 'uploadPicture':
      return []
    case 'dateranges':
      return getDefaultTimes(valConfig, formatDate(now))
    case 'dates':
      return getDefaultTimes(valConfig, formatDate(now))[0] ?? ''
    case 'times':
      return getDefaultTimes(valConfig, formatClock(now))[0] ?? ''
    case 'timeranges':
      return getDefaultTimes(valConfig, formatClock(now)).join(' - ')
    default:
      return ''
  }
}

/** Default start and end: the current time, or the shop's own defaults. Empty without defaults. */
function getDefaultTimes(config: FormItemRecord['valConfig'], now: string) {
  const hasDefault = config?.tabVal === 0
  if (!hasDefault) return []
  const startsNow = config.tabData === 0
  return startsNow ? [now, now] : [config.specifyDate ?? []].flat().filter(Boolean)
}

const isEmail = (text: string) => /^\w+(?:[-+.]\w+)*@\w+(?:[-.]\w+)*\.\w+(?:[-.]\w+)*$/.test(text)

/** Month and day as `MMDD`, for a regular expression. */
const MONTH_AND_DAY = '(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\\d|3[01])'
/** Old numbers have 15 digits, new ones 18, of which the last can be an X. */
const identityCardPatterns = [
  new RegExp(`^[1-9]\\d{5}\\d{2}${MONTH_AND_DAY}\\d{3}$`),
  new RegExp(`^[1-9]\\d{5}[1-9]\\d{3}${MONTH_AND_DAY}\\d{3}[\\dXx]$`),
]
const isIdentityCard = (text: string) => identityCardPatterns.some(pattern => pattern.test(text))

const isBlank = ({ value }: FormItem) => typeof value === 'string' && !value.trim()
const getText = ({ value }: FormItem) => String(value)
export const isTextOfKind = ({ kind, textKind }: FormItem, expectedTextKind: number) =>
  kind === 'texts' && textKind === expectedTextKind

/** The first check that fails is shown, with the field's label after its text. */
const checks: [text: string, isInvalid: (item: FormItem) => boolean][] = [
  [
    '请填写',
    item =>
      (isTextOfKind(item, textKinds.any) || ['dates', 'times', 'selects', 'citys', 'checkboxs'].includes(item.kind)) &&
      isBlank(item),
  ],
  ['请选择', item => item.kind === 'timeranges' && !item.value],
  ['请选择', item => item.kind === 'dateranges' && !item.value.length],
  // A text that isn't a number passes.
  ['请填写大于0的', item => isTextOfKind(item, textKinds.positiveNumber) && Number(item.value) <= 0],
  ['请填写正确的', item => isTextOfKind(item, textKinds.email) && !isEmail(getText(item))],
  ['请填写正确的', item => isTextOfKind(item, textKinds.mobile) && !isMobileValue(item.value)],
  ['请填写正确的', item => isTextOfKind(item, textKinds.identityCard) && !isIdentityCard(getText(item))],
  ['请上传', item => item.kind === 'uploadPicture' && !item.value.length],
]

/**
 * Optional fields are only checked when they are filled in. Optional pictures and date ranges are never checked,
 * because only empty ones are invalid. Radio buttons are never checked either: their first option is the default.
 */
const needsCheck = (item: FormItem) =>
  item.kind !== 'radios' &&
  (item.required || (item.kind !== 'uploadPicture' && item.kind !== 'dateranges' && !isBlank(item)))

/** Error text; undefined when valid. */
export function getItemError(item: FormItem) {
  if (item.uploading) return '图片还在上传，请稍候'
  if (item.failed) return '部分图片上传失败，请重试或删除'
  const failedCheck = needsCheck(item) && checks.find(([, isInvalid]) => isInvalid(item))
  if (!failedCheck) return undefined
  const [text] = failedCheck
  return text + item.label
}
