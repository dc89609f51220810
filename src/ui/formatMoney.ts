/** 1234567 in groups of three: 1,234,567. */
export const groupDigits = (digits: string) => digits.replace(/\B(?=(\d{3})+$)/g, ',')

/** A price on a card: 9680 unchanged, 1.98万 from ten thousand. Other texts (面议, 1.5万) stay as they are. */
export function formatPrice(value?: number | string | null) {
  const amount = Number(value ?? 0)
  if (amount >= 10_000) return `${(Math.round(amount / 100) / 100).toFixed(2)}万`
  return String(value ?? '').trim() || '0'
}

/**
 * An exact price, for users who compare, accept or confirm it: 17,249. Texts that aren't plain numbers stay as they
 * are.
 */
export function formatExactPrice(value: unknown) {
  const text = String(value ?? '')
    .trim()
    .replace(/^[￥¥]\s*/, '')
  const plain = text.replaceAll(',', '')
  const isNumber = /^\d+(\.\d+)?$/.test(plain)
  if (!isNumber) return text
  const rounded = Math.round(Number(plain) * 100) / 100
  return String(rounded).replace(/^\d+/, groupDigits)
}

/** Like `formatPrice`, with the sign where it is usual: ¥9680, but 1.98万. An empty text stays empty. */
export function formatMoney(value: number | string) {
  if (value === '') return ''
  return Number(value) < 10_000 ? `¥${value}` : formatPrice(value)
}

/**
 * Splits a price into parts that are drawn in different sizes: ¥, 9680, 万. A range such as 1.2万-1.5万 is one
 * `number`, so that both ends have the same size. A text such as 面议 has only `words`.
 */
export function splitPrice(text: string) {
  const [, sign, number, words] = /^([¥￥]?)([\d.,]+万[～~-][\d.,]+万?|[\d.,～-]*)(.*)$/s.exec(text)!
  return { sign, number, words }
}
