/** Recipient and address from a pasted text. */
interface PastedAddress {
  name: string
  phone: string
  address: string
}

const phonePattern = /(?:\+?86[- ]?)?(1[3-9]\d)[- ]?(\d{4})[- ]?(\d{4})(?!\d)/
const labelPattern = /(?:收货人|收件人|姓名|联系电话|手机号码?|电话|收货地址|所在地区|详细地址|地址)\s*[:：]?\s*/g

/**
 * Whether a piece of the text can be a person's name: it is short, and has no characters of a place, such as 省 and 路.
 */
const isName = (piece: string) => piece.length <= 8 && !/[\d省市区县路号]|街道|镇$/.test(piece)

/** Finds the name among the pieces before and after the phone number. Usually it stands next to the number. */
const findName = (before: string[], after: string[]) =>
  [before.at(-1), after[0], ...before, ...after].find(piece => piece && isName(piece))

/** Parses a copied address, with or without labels. Undefined without a phone number or an address. */
export function readPastedAddress(text: string): PastedAddress | undefined {
  const [phoneText, ...digits] = phonePattern.exec(text) ?? []
  if (!phoneText) return undefined
  const phoneIndex = text.indexOf(phoneText)
  const textAroundPhone = [text.slice(0, phoneIndex), text.slice(phoneIndex + phoneText.length)]
  /** The pieces before the phone number, and those after it. */
  const splitAroundPhone = (separator: RegExp) =>
    textAroundPhone.map(part =>
      part
        .replace(labelPattern, '\n')
        .split(separator)
        .map(piece => piece.trim())
        .filter(Boolean),
    )
  // An address can contain spaces, so they separate pieces only if the other separators don't yield a name.
  for (const separator of [/[\n,，;；\t]+/, /[\s,，;；]+/]) {
    const [before = [], after = []] = splitAroundPhone(separator)
    const name = findName(before, after)
    if (!name) continue
    const address = [...before, ...after].filter(piece => piece !== name).join(' ')
    return address ? { name, phone: digits.join(''), address } : undefined
  }
  // No name was found.
  const address = splitAroundPhone(/\s+/).flat().join(' ')
  return address ? { name: '', phone: digits.join(''), address } : undefined
}
