/** Encodes a phone number as Base64, which the server expects. */
export function encodeMobile(value: unknown) {
  const bytes = new TextEncoder().encode(String(value ?? ''))
  return btoa(String.fromCharCode(...bytes))
}

/** Whether a text is a mobile number in China. */
export const isMobileValue = (value: unknown) => typeof value === 'string' && /^1[3-9]\d{9}$/.test(value)

/**
 * Turns a mobile number as people copy it, such as +86 136-0241-7790, into its 11 digits. Other texts stay as they are.
 */
export function normalizeMobile(typed: string) {
  // `Cf`: iPhones copy invisible characters around a number.
  const digits = typed.normalize('NFKC').replace(/[\s\p{Cf}\p{Pd}()]/gu, '')
  return /^(?:(?:\+|00)?86)?(1[3-9]\d{9})$/.exec(digits)?.[1] ?? typed
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  Object.prototype.toString.call(value) === '[object Object]'

/** Encodes a text, or one field of a record. Doesn't check whether it is a phone number. */
export function encodeMobilePayload<Payload>(payload: Payload, field = 'phone'): Payload {
  if (typeof payload === 'string') return encodeMobile(payload) as Payload
  return isRecord(payload) && payload[field] ? { ...payload, [field]: encodeMobile(payload[field]) } : payload
}

/** Encodes valid mobile numbers in all fields with these names, at any depth. */
export function encodeMobileFields<Value>(value: Value, fields = ['phone', 'mobile']): Value {
  if (Array.isArray(value)) return value.map(item => encodeMobileFields(item, fields)) as Value
  if (!isRecord(value)) return value
  const entries = Object.entries(value).map(([name, fieldValue]) => {
    const isMobile = fields.includes(name) && isMobileValue(fieldValue)
    return [name, isMobile ? encodeMobile(fieldValue) : encodeMobileFields(fieldValue, fields)]
  })
  return Object.fromEntries(entries) as Value
}
