/**
 * Servers write a flag as 1, "1" or true, an empty list or text as null, and a time as a text or in seconds. Each reply is
 * made what its type in `api/` says, once, before anybody reads it: the build gives every call the reader of its own type
 * (`scripts/replyKinds.ts`), made of the words below. Ids stay as they were written, and so does what has no type.
 * A reader changes the value itself, which has just been read.
 */
export type Reader = (value: unknown, name: string) => unknown

/** In characters: several times what the app's forms take for names and titles, and more than a long article has. */
const LONGEST = { name: 300, text: 20_000 }

/** A title of 100,000 letters would block every phone that draws it. Only pages of markup and packed records stay whole. */
function shorten(text: string, name: string) {
  const isName = /(name|title|remark|label|address)$/.test(name)
  const most = isName ? LONGEST.name : LONGEST.text
  const isPacked = !isName && !/(intro|desc)$/.test(name) && /^\s*(<[a-z!]|\{"|\[[[{"\d])|^data:/i.test(text)
  return text.length <= most || isPacked ? text : `${text.slice(0, most)}…`
}

/** 2026-06-17 09:38:00, as it is where the server stands, and of a day only the day */
function writeTime(milliseconds: number, name: string) {
  const text = new Date(milliseconds + 8 * 3_600_000).toISOString()
  return /(date|day)$/.test(name) ? text.slice(0, 10) : text.slice(0, 19).replace('T', ' ')
}

const isTime = (text: string) => /^\d{4}-\d\d-\d\d[ T]\d\d:\d\d/.test(text)
/** Without a zone it is China's. */
const readTime = (text: string) => Date.parse(/(Z|[+-]\d\d:?\d\d)$/.test(text) ? text : `${text.replace(' ', 'T')}+08:00`)

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null

/** What no type describes. */
const anything: Reader = (value, name) => {
  if (typeof value === 'string') {
    if (value.length > LONGEST.name) return shorten(value, name)
    return value[10] === 'T' && isTime(value) ? writeTime(readTime(value), name) : value
  }
  if (Array.isArray(value)) return rows(value, anything, name)
  return isObject(value) ? fields(value, {}, anything) : value
}

function rows(list: unknown[], read: Reader, name: string) {
  // One row that is missing must not cost all others.
  if (list.includes(null) && list.some(isObject)) list.splice(0, list.length, ...list.filter(isObject))
  for (let place = 0; place < list.length; place++) list[place] = read(list[place], name)
  return list
}

function fields(value: object, readers: Record<string, Reader>, others: Reader) {
  const record = value as Record<string, unknown>
  for (const name in record) record[name] = (Object.hasOwn(readers, name) ? readers[name]! : others)(record[name], name)
  return record
}

export const text: Reader = (value, name) => {
  if (/(time|_at|date|day)$/.test(name) && /^\d{10}$/.test(String(value))) return writeTime(Number(value) * 1000, name)
  return typeof value === 'number' ? String(value) : anything(value ?? '', name)
}

/** Also a moment in seconds. */
export const number: Reader = (value, name) => {
  if (value === null && /^count_|(count|num)$/.test(name)) return 0
  if (typeof value === 'boolean') return Number(value)
  if (typeof value !== 'string') return value
  if (/^-?\d+(\.\d+)?$/.test(value)) return Number(value)
  return isTime(value) ? readTime(value) / 1000 : value
}

const words: Record<string, boolean> = { 0: false, 1: true, false: false, true: true, null: false }
export const flag: Reader = value => words[String(value)] ?? value

/* @__NO_SIDE_EFFECTS__ */
export const list = (row = anything): Reader => (value, name) => Array.isArray(value) ? rows(value, row, name) : value || []

/** A record, or each of a list of them. */
/* @__NO_SIDE_EFFECTS__ */
export function record(readers: Record<string, Reader>, others = anything): Reader {
  return function read(value, name) {
    if (Array.isArray(value)) return rows(value, read, name)
    return isObject(value) ? fields(value, readers, others) : anything(value, name)
  }
}

/* @__NO_SIDE_EFFECTS__ */
export const optional = (read: Reader): Reader => (value, name) => value === null ? undefined : read(value, name)
/* @__NO_SIDE_EFFECTS__ */
export const nullable = (read: Reader): Reader => (value, name) => value === null ? null : read(value, name)
/** For a record that may hold others of its own kind. */
/* @__NO_SIDE_EFFECTS__ */
export const later = (find: () => Reader): Reader => (value, name) => find()(value, name)

export const makeUniform = (value: unknown, read = anything) => read(value, '')
