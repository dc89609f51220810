/** 1234567 in groups of three: 1,234,567. */
export const groupDigits = (digits: string) => digits.replace(/\B(?=(\d{3})+$)/g, ',')

/** ¥9680 below ten thousand, 1.98万 from there. What isn't a number (面议, 1.5万) stays as it is. */
export function formatMoney(value: number | string) {
  const amount = Number(value)
  if (value === '' || Number.isNaN(amount)) return String(value)
  return amount < 10_000 ? `¥${value}` : `${(Math.round(amount / 100) / 100).toFixed(2)}万`
}

/** The parts of a figure that stand in different sizes: ¥, 9680, 万. */
export function splitFigure(text: string) {
  const [, sign, figure, words] = /^([¥￥]?)([\d.,～-]*)(.*)$/s.exec(text)!
  return { sign, figure, words }
}
