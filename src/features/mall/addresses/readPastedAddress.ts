/** Recipient and address from a pasted text. */
interface PastedAddress {
  name: string
  phone: string
  address: string
}

const phonePattern = /(?:\+?86[- ]?)?(1[3-9]\d)[- ]?(\d{4})[- ]?(\d{4})(?!\d)/
const labelPattern = /(?:收货人|收件人|姓名|联系电话|手机号码?|电话|收货地址|所在地区|详细地址|地址)\s*[:：]?\s*/g

/** Short, and without the characters of a place: 省 province, 路 road, 号 house number. */
const isName = (piece: string) => piece.length <= 8 && !/[\d省市区县路号]|街道|镇$/.test(piece)

/** Parses a copied address, with or without labels. Undefined without a phone number. */
export function readPastedAddress(text: string): PastedAddress | undefined {
  const [phoneText, ...digits] = phonePattern.exec(text) ?? []
  if (!phoneText) return undefined
  const phoneIndex = text.indexOf(phoneText)
  const split = (separator: RegExp) => [text.slice(0, phoneIndex), text.slice(phoneIndex + phoneText.length)]
    .map(half => half.replace(labelPattern, '\n').split(separator).map(piece => piece.trim()).filter(Boolean))
  // Spaces only separate the name from the address when there are no other separators.
  for (const separator of [/[\n,，;；\t]+/, /[\s,，;；]+/]) {
    const [before = [], after = []] = split(separator)
    const pieces = [...before, ...after]
    // The name is usually next to the phone number.
    const nameIndex = [before.length - 1, before.length, ...pieces.keys()].find(index => pieces[index] && isName(pieces[index]))
    if (nameIndex === undefined) continue
    const [name = ''] = pieces.splice(nameIndex, 1)
    return pieces.length ? { name, phone: digits.join(''), address: pieces.join(' ') } : undefined
  }
  const address = split(/\s+/).flat().join(' ')
  return address ? { name: '', phone: digits.join(''), address } : undefined
}
