/** Options with fixed labels. Forms hold the code; the server receives and stores the label. */
const choices = {
  delivery: { spot: '现货', future: '期货' },
  tax: { tax_included: '含税', tax_excluded: '未税' },
  invoice: { normal: '普票', special: '专票' },
  condition: { new: '全新', used: '拆新' },
  services: { warranty: '质保', shipping: '包邮' },
} as const

type Choices = typeof choices
type ChoiceName = keyof Choices
export type Choice<Name extends ChoiceName> = keyof Choices[Name] & string

/** Other spellings of each option. The first match wins, because 不含税 also contains 含税. */
const patterns: { [Name in ChoiceName]: [Choice<Name>, RegExp][] } = {
  delivery: [
    ['future', /future|期货/i],
    ['spot', /spot|现货/i],
  ],
  tax: [
    ['tax_excluded', /tax_excluded|未税|不含税/i],
    ['tax_included', /tax_included|含税/i],
  ],
  invoice: [
    ['special', /special|专票|专用/i],
    ['normal', /normal|普票|普通/i],
  ],
  condition: [
    ['used', /used|拆新|二手/i],
    ['new', /^new$|全新/i],
  ],
  services: [
    ['warranty', /warranty|质保/i],
    ['shipping', /shipping|包邮/i],
  ],
}

export const optionsFor = <Name extends ChoiceName>(name: Name) =>
  Object.entries(choices[name]).map(([value, label]) => ({ value: value as Choice<Name>, label: label as string }))

/** The code for a text; undefined without a match. */
export const codeOf = <Name extends ChoiceName>(name: Name, text: unknown) =>
  patterns[name].find(([, pattern]) => pattern.test(String(text ?? '').trim()))?.[0]

/** Turns codes into labels. Other text stays unchanged. */
export function labelOf(name: ChoiceName, value: unknown) {
  const text = String(value ?? '').trim()
  const labels: Record<string, string> = choices[name]
  const code = text.toLowerCase()
  return Object.hasOwn(labels, code) ? labels[code]! : text
}

/** Validity of a card, in days. */
export const VALIDITY_OPTIONS = [
  { value: 1, label: '1天' },
  { value: 3, label: '3天' },
  { value: 5, label: '5天' },
  { value: 7, label: '1周' },
  { value: 30, label: '1个月' },
] as const

export type Validity = (typeof VALIDITY_OPTIONS)[number]['value']

export const toValidity = (days: unknown) => VALIDITY_OPTIONS.find(({ value }) => value === Number(days))?.value
