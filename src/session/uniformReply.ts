import { booleans, lists, numbers, seconds, texts, timeTexts } from 'virtual:reply-kinds'

const toNumber = (value: unknown, name = '') => {
  if (value === null && /^count_|(count|num)$/.test(name)) return 0
  if (typeof value === 'boolean') return Number(value)
  return typeof value === 'string' && /^-?\d+(\.\d+)?$/.test(value) ? Number(value) : value
}

const words: Record<string, boolean> = { 0: false, 1: true, false: false, true: true }
const toBoolean = (value: unknown) => words[String(value)] ?? value

const toSeconds = (value: unknown) => {
  if (typeof value !== 'string' || !/^\d{4}-\d\d-\d\d /.test(value)) return toNumber(value)
  return Date.parse(`${value.replace(' ', 'T')}+08:00`) / 1000 || value
}

/** 2026-06-17 09:38:00, as it is where the server stands */
const toTimeText = (value: unknown) => /^\d{10}$/.test(String(value))
  ? new Date((Number(value) + 8 * 3600) * 1000).toISOString().slice(0, 19).replace('T', ' ')
  : value

const kinds = new Map<string, (value: unknown, name: string) => unknown>()
for (const [names, read] of [
  [numbers, toNumber],
  [booleans, toBoolean],
  [lists, (value: unknown) => value ?? []],
  [seconds, toSeconds],
  [timeTexts, toTimeText],
  [texts, (value: unknown) => value ?? ''],
] as const) for (const name of names.split(' ')) kinds.set(name, read)

/** In characters: several times what the app's forms take for names and titles, and more than a long article has. */
const LONGEST = { name: 300, text: 20_000 }

/** A title of 100,000 letters would block every phone that draws it. Only pages of markup and packed records stay whole. */
function shorten(name: string, text: string) {
  const isName = /(name|title|remark|label|address)$/.test(name)
  const most = isName ? LONGEST.name : LONGEST.text
  const isPacked = !isName && !/(intro|desc)$/.test(name) && /^\s*(<[a-z!]|\{"|\[[[{"\d])|^data:/i.test(text)
  return text.length <= most || isPacked ? text : `${text.slice(0, most)}…`
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null

/**
 * Servers write a flag as 1, "1" or true, an empty list or text as null, and a time as a text or in seconds. Each reply is
 * made what its type in `api/` says, once, before anybody reads it. Ids, codes and sums stay as they were written. It
 * changes the value itself, which has just been read.
 */
export function makeUniform<Value>(value: Value): Value {
  if (Array.isArray(value)) {
    // One row that is missing must not cost all others.
    if (value.includes(null) && value.some(isObject)) value.splice(0, value.length, ...value.filter(isObject))
    value.forEach(makeUniform)
  } else if (isObject(value)) {
    const record = value as Record<string, unknown>
    for (const name in record) {
      const inner = record[name]
      if (isObject(inner)) makeUniform(inner)
      else if (typeof inner === 'string' && inner.length > LONGEST.name) record[name] = shorten(name, inner)
      else record[name] = kinds.get(name)?.(inner, name) ?? inner
    }
  }
  return value
}
