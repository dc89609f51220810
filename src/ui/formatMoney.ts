/** 1234567 in groups of three: 1,234,567. */
export const groupDigits = (digits: string) => digits.replace(/\B(?=(\d{3})+$)/g, ',')

/** A price on a card or a tile: 9680 as it came, 1.98万 from ten thousand on. What is no number (面议, 1.5万) stays as it is. */
export function formatPrice(value?: number | string | null) {
  const amount = Number(value ?? 0)
  return amount >= 10_000 ? `${(Math.round(amount / 100) / 100).toFixed(2)}万` : String(value ?? '').trim() || '0'
}

/** A price that somebody compares, accepts or confirms, in full: 17,249. What is no plain number stays as it was written. */
export function formatExactPrice(value: unknown) {
  const text = String(value ?? '').trim().replace(/^[￥¥]\s*/, '')
  const plain = text.replaceAll(',', '')
  return /^\d+(\.\d+)?$/.test(plain) ? String(Math.round(Number(plain) * 100) / 100).replace(/^\d+/, groupDigits) : text
}

/** The same with its sign where that is usual: ¥9680, but 1.98万. */
export const formatMoney = (value: number | string) => value !== '' && Number(value) < 10_000 ? `¥${value}` : String(value) && formatPrice(value)

/** The parts of a figure that stand in different sizes: ¥, 9680, 万. */
export function splitFigure(text: string) {
  const [, sign, figure, words] = /^([¥￥]?)([\d.,～-]*)(.*)$/s.exec(text)!
  return { sign, figure, words }
}
