/** Converts ５００。５ to 500.5, and 1,000 to 1000. Other texts stay as they are, for validation. */
export const normalizeDigits = (typed: string) =>
  typed
    .replace(/[０-９]/g, digit => String.fromCharCode(digit.charCodeAt(0) - 0xfee0))
    .replace(/(?<=\d)[。．](?=\d|$)/g, '.')
    .replace(/(?<=\d)[,，](?=\d{3}(?!\d))/g, '')

const exponents: Record<string, number> = { 百: 2, 千: 3, k: 3, 万: 4, w: 4, 亿: 8 }
const SCALES = '百千万亿kw'
const MONEY = '元整?|块钱?|豆' // 豆: 算力豆, the app's own currency
const UNIT = '台|张|条|颗|块|件|个|只|套|片|根|枚|支|箱|盒|组'
const NUMBER = new RegExp(`^¥?\\s*([-−]?)\\s*([\\d.零${SCALES}]+)\\s*(?:${MONEY})?\\s*/?\\s*(?:${UNIT})?$`)
const ONLY_DIGITS = new RegExp(`^¥?[\\d.,${SCALES}]+$`)
const SPACE_BEFORE_SCALE = new RegExp(`\\s+(?=[${SCALES}])`, 'g')
/** Digits with their scale. 2万3千 has two such parts, and the scale of the last one can be missing. */
const PART = /(零?)(\d+\.?\d*|\.\d+)([百千]?[万亿w]|[百千k])?/g

/** Up to this length, a `Number` is exact. */
const MAX_DIGITS = 15

const getExponent = (scale: string) => [...scale].reduce((sum, character) => sum + exponents[character]!, 0)

/** What `PART` has found. Without a 零 or a scale, these are empty. */
interface Part {
  zero?: string
  digits: string
  scale: string
}

/**
 * Returns how many zeros the digits stand for: four in 6万, three in the 6 of 1万6. Returns `undefined` if they don't
 * fit behind the previous part, as in 1万12千, or could mean several numbers, as in 1万65.
 */
function findExponent({ zero, digits, scale }: Part, previous?: Part) {
  const exponent = getExponent(scale)
  if (!previous) return exponent
  const freeDigits = getExponent(previous.scale) // 1万 leaves four
  if (scale || zero) return digits.length + exponent <= freeDigits ? exponent : undefined
  if (digits.length === 1 && previous.scale.length === 1) return freeDigits - 1 // the 6 of 1万6 are thousands
  return digits.length === freeDigits ? 0 : undefined
}

/** Adds up 1万6 (16000), 2万3千5百, 16k5 or 1万零5 (10005). Returns `undefined` for anything but one number. */
function readAmount(text: string) {
  const parts = Array.from(text.matchAll(PART), ([, zero, digits, scale = '']) => ({ zero, digits: digits!, scale }))
  const hasOtherText = text.replace(PART, '') !== ''
  if (hasOtherText || !parts[0] || parts[0].zero) return undefined
  if (parts.length > 1 && text.includes('.')) return undefined // 1.6万5

  let amount = 0
  for (const [index, part] of parts.entries()) {
    const exponent = findExponent(part, parts[index - 1])
    if (exponent === undefined) return undefined
    amount += Number(`${part.digits}e${exponent}`) // exact, unlike 2.01 * 10 ** 4
  }
  return amount
}

/**
 * Parses a number as people type and paste it: ¥2.35万, 2.35w, 2万3千5, 23,500元 and 23500/台 are all 23500. Returns
 * `undefined` for anything that isn't exactly one number, such as 100-200, 1e5, 1万65 or 面议, and for numbers with too
 * many digits.
 */
export function parseTypedNumber(typed: string) {
  const text = normalizeDigits(typed)
    .normalize('NFKC')
    .toLowerCase()
    .trim()
    .replace(/。$/, '')
    .replace(SPACE_BEFORE_SCALE, '')
  const [, minus, digits = ''] = NUMBER.exec(text) ?? []
  const amount = readAmount(digits)
  if (amount === undefined || digits.replace(/\D/g, '').length > MAX_DIGITS || amount >= 10 ** MAX_DIGITS)
    return undefined
  return minus ? -amount : amount
}

/** For price fields that also accept text: 1.2.3 and 1万65 are neither. Some servers would read 1e5 as a number. */
export function isMistypedNumber(typed: string) {
  const text = normalizeDigits(typed).normalize('NFKC').toLowerCase().trim()
  return /\de[-+]?\d/.test(text) || (ONLY_DIGITS.test(text) && parseTypedNumber(text) === undefined)
}

/**
 * Writes a finished number in plain digits: 23500 for 2.35万. Other texts stay as they are, for validation: 100-200
 * never becomes 100200.
 */
export function expandTypedNumber(typed: string) {
  const plain = normalizeDigits(typed)
  return /^[-\d.,\s]*$/.test(plain) ? plain : String(parseTypedNumber(plain) ?? plain)
}
