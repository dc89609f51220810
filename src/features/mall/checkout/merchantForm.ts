import type { FormItemKind, FormItemRecord } from '@/api/orders'
import { isMobileValue } from '@/api/mobile'
import { getServerTime } from '@/platform/serverTime'
import { formatClock, formatDate } from '@/ui/formatTime'

/** A field of a shop's own form with its value: a text, two dates, or pictures. */
export interface FormItem {
  kind: FormItemKind
  key: string
  label: string
  required: boolean
  /** Placeholder. */
  tip: string
  options: string[]
  /** For texts. 0: any text, 1: mobile number, 2: identity card, 3: e-mail, 4: number above 0. */
  textKind: number
  mostPictures: number
  value: string | string[]
  /** Some pictures are being uploaded, or have failed. */
  sending?: boolean
  failed?: boolean
}

/** Sorted as the shop has arranged them. */
export const readForm = (records: Record<string, FormItemRecord>, now = getServerTime()): FormItem[] =>
  Object.values(records).sort((one, other) => one.timestamp - other.timestamp).map(record => ({
    kind: record.name,
    key: record.key,
    label: record.titleConfig.value,
    required: record.titleShow.val,
    tip: record.tipConfig?.value ?? '',
    options: (record.wordsConfig?.list ?? []).map(({ val }) => val),
    textKind: record.valConfig?.tabVal ?? 0,
    mostPictures: record.numConfig?.val ?? 9,
    value: defaultValue(record, now),
  }))

function defaultValue({ name, valConfig, wordsConfig, defaultValConfig }: FormItemRecord, now: number): string | string[] {
  switch (name) {
    case 'texts': return defaultValConfig?.value ?? ''
    case 'radios': return wordsConfig?.list[0]?.val ?? ''
    case 'uploadPicture': return []
    case 'dateranges': return defaultTimes(valConfig, formatDate(now))
    case 'dates': return defaultTimes(valConfig, formatDate(now))[0] ?? ''
    case 'times': return defaultTimes(valConfig, formatClock(now))[0] ?? ''
    case 'timeranges': return defaultTimes(valConfig, formatClock(now)).join(' - ')
    default: return ''
  }
}

/** Default start and end: the current time, or the shop's own defaults. */
function defaultTimes(config: FormItemRecord['valConfig'], now: string) {
  if (config?.tabVal !== 0) return []
  return config.tabData === 0 ? [now, now] : [config.specifyDate ?? []].flat().filter(Boolean)
}

const isEmail = (text: string) => /^\w+(?:[-+.]\w+)*@\w+(?:[-.]\w+)*\.\w+(?:[-.]\w+)*$/.test(text)

const DAY = '(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\\d|3[01])'
const identityCards = [new RegExp(`^[1-9]\\d{5}\\d{2}${DAY}\\d{3}$`), new RegExp(`^[1-9]\\d{5}[1-9]\\d{3}${DAY}\\d{3}[\\dXx]$`)]
const isIdentityCard = (text: string) => identityCards.some(form => form.test(text))

const isBlank = ({ value }: FormItem) => typeof value === 'string' && !value.trim()
const text = ({ value }: FormItem) => String(value)
export const isText = ({ kind, textKind }: FormItem, wanted: number) => kind === 'texts' && textKind === wanted

/** Checks in their order. The first one that matches is shown. */
const checks: [word: string, isWrong: (item: FormItem) => boolean][] = [
  ['请填写', item => (isText(item, 0) || ['dates', 'times', 'selects', 'citys', 'checkboxs'].includes(item.kind)) && isBlank(item)],
  ['请选择', item => item.kind === 'timeranges' && !item.value],
  ['请选择', item => item.kind === 'dateranges' && !item.value.length],
  ['请填写大于0的', item => isText(item, 4) && Number(item.value) <= 0],
  ['请填写正确的', item => isText(item, 3) && !isEmail(text(item))],
  ['请填写正确的', item => isText(item, 1) && !isMobileValue(item.value)],
  ['请填写正确的', item => isText(item, 2) && !isIdentityCard(text(item))],
  ['请上传', item => item.kind === 'uploadPicture' && !item.value.length],
]

/** Optional fields are only checked when they are filled in. */
const needsCheck = (item: FormItem) => item.kind !== 'radios'
  && (item.required || (item.kind !== 'uploadPicture' && item.kind !== 'dateranges' && !isBlank(item)))

/** Error text; undefined when valid. */
export function getItemError(item: FormItem) {
  if (item.sending) return '图片还在上传，请稍候'
  if (item.failed) return '部分图片上传失败，请重试或删除'
  const failedCheck = needsCheck(item) && checks.find(([, isWrong]) => isWrong(item))
  return failedCheck ? failedCheck[0] + item.label : undefined
}
