/** Converts ５００。５ to 500.5, and 1,000 to 1000. Other texts stay as they are, for validation. */
export const normalizeDigits = (typed: string) => typed
  .replace(/[０-９]/g, digit => String.fromCharCode(digit.charCodeAt(0) - 0xFEE0))
  .replace(/(?<=\d)[。．](?=\d|$)/g, '.')
  .replace(/(?<=\d)[,，](?=\d{3}(?!\d))/g, '')

const exponents: Record<string, number> = { 百: 2, 千: 3, k: 3, 万: 4, w: 4, 亿: 8 }
const MONEY = '元整?|块钱?|豆' // 豆: 算力豆, the app's own currency
const UNIT = '台|张|条|颗|块|件|个|只|套|片|根|枚|支|箱|盒|组'
const NUMBER = new RegExp(`^¥?\\s*([-−]?)\\s*(\\d+\\.?\\d*|\\.\\d+)\\s*([百千万亿kw]?)\\s*(?:${MONEY})?\\s*/?\\s*(?:${UNIT})?$`, 'i')

/**
 * Parses a number as people type and paste it: ¥2.35万, 2.35w, 23,500元 and 23500/台 are all 23500. Returns `undefined` for
 * anything that isn't exactly one number, such as 100-200, 1e5, 1万5 or 面议.
 */
export function parseTypedNumber(typed: string) {
  const [, minus, digits, scale = ''] = NUMBER.exec(normalizeDigits(typed).normalize('NFKC').trim().replace(/。$/, '')) ?? []
  return digits ? Number(`${minus && '-'}${digits}e${exponents[scale.toLowerCase()] ?? 0}`) : undefined
}

/** For price fields that also accept text. Some servers would read 1e5 as a number. */
export const hasExponent = (typed: string) => /\de[-+]?\d/i.test(typed.normalize('NFKC'))

/** Writes a parsed number in plain digits: 23500 for 2.35万. Half-typed numbers and other texts stay as they are. */
export function expandTypedNumber(typed: string) {
  const plain = normalizeDigits(typed)
  return /^[-\d.,\s]*$/.test(plain) ? plain : String(parseTypedNumber(plain) ?? plain)
}

/**
 * For quantities: a text without any digit is dropped, except a dot, which may be the beginning of .5. Everything else stays for
 * validation, so that 100-200 never becomes 100200.
 */
export function expandQuantity(typed: string) {
  const plain = expandTypedNumber(typed)
  return /\d/.test(plain) ? plain : plain.replace(/[^.]/g, '')
}
