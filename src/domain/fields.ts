/** A record from the server. Any field may be missing or have an unexpected type. */
export type Fields = Record<string, unknown>

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Parses a record from JSON, which some servers encode twice. Records are returned unchanged. */
export function parseRecord(value: unknown): Fields | undefined {
  let parsed = value
  try {
    while (typeof parsed === 'string') parsed = JSON.parse(parsed)
  } catch {
    return undefined
  }
  return isRecord(parsed) ? parsed : undefined
}

/** Converted names. They are cached, because each message in a busy group reads dozens of fields. */
const camelCaseNames = new Map<string, string>()

function camelCase(name: string) {
  const cachedName = camelCaseNames.get(name)
  if (cachedName !== undefined) return cachedName
  const converted = name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase())
  camelCaseNames.set(name, converted)
  return converted
}

/** Values of these fields, in this order. Each name is also read in camelCase: `group_id` and `groupId`. */
export function pickAll(record: unknown, ...names: string[]) {
  const values: unknown[] = []
  if (isRecord(record)) for (const name of names) values.push(record[name], record[camelCase(name)])
  return values
}

/** The first truthy value of these fields. */
export const pickTruthy = (record: unknown, ...names: string[]) => pickAll(record, ...names).find(Boolean)

const isNonEmpty = (value: unknown): value is string | number =>
  typeof value === 'number' || (typeof value === 'string' && value !== '')

/** The first number, or text that isn't empty. */
export const firstNonEmpty = (...values: unknown[]) => values.find(isNonEmpty)

/** The first text that isn't blank, trimmed. Numbers count as text. */
export function firstNonEmptyText(...values: unknown[]) {
  for (const value of values) {
    const text = isNonEmpty(value) ? String(value).trim() : ''
    if (text) return text
  }
  return ''
}
