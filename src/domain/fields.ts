/** A record as the server sends it: any member may be missing, or of another kind than expected. */
export type Fields = Record<string, unknown>

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** A record, or the JSON text of one; some servers pack the text into JSON once more. */
export function parseRecord(value: unknown): Fields | undefined {
  let read = value
  try {
    while (typeof read === 'string') read = JSON.parse(read)
  } catch {
    return undefined
  }
  return isRecord(read) ? read : undefined
}

/** Every message of a busy group is read by dozens of names, so their second spelling is made once. */
const spellings = new Map<string, string>()

function camelCase(name: string) {
  const known = spellings.get(name)
  if (known !== undefined) return known
  const made = name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase())
  spellings.set(name, made)
  return made
}

/** What stands under these names, in their order. Each counts in the server's two spellings: `group_id` and `groupId`. */
export function valuesOf(record: unknown, ...names: string[]) {
  const values: unknown[] = []
  if (isRecord(record)) for (const name of names) values.push(record[name], record[camelCase(name)])
  return values
}

/** The first under these names that says anything; flags count, too. */
export const firstTruthy = (record: unknown, ...names: string[]) => valuesOf(record, ...names).find(Boolean)

/** The same, where 0 and an empty text are answers. */
export const firstGiven = (record: unknown, ...names: string[]) => valuesOf(record, ...names).find(value => value != null)

/** The first record under these names; an empty one when there is none. */
export const recordOf = (record: unknown, ...names: string[]): Fields =>
  valuesOf(record, ...names).find(isRecord) ?? {}

/** The rows of an answer, which is a list or has it under one of these names, perhaps one level deeper. */
export function findRows(answer: unknown, ...names: string[]): unknown[] {
  const within = (record: unknown) => isRecord(record) ? names.map(name => record[name]) : []
  const inner = isRecord(answer) ? answer.data : undefined
  return [answer, ...within(answer), inner, ...within(inner)].find(Array.isArray) ?? []
}

const isPlain = (value: unknown): value is string | number =>
  typeof value === 'number' || (typeof value === 'string' && value !== '')

/** The first number or text that isn't empty. */
export const firstPresent = (...values: unknown[]) => values.find(isPlain)

/** The same, and 0 counts as nothing: no id, no type. */
export const firstSet = (...values: unknown[]) => values.find((value): value is string | number => isPlain(value) && value !== 0)

/** The first text that isn't blank, trimmed. */
export function firstNonEmptyText(...values: unknown[]) {
  for (const value of values) {
    const text = isPlain(value) ? String(value).trim() : ''
    if (text) return text
  }
  return ''
}

/** Yes and no as the server writes them; nothing for anything else. */
export function readFlag(value: unknown) {
  const text = String(value).toLowerCase()
  if (text === 'true' || text === '1') return true
  if (text === 'false' || text === '0') return false
  return undefined
}
