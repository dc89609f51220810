/** What a pasted text says about somebody who gets goods: their name, their phone, and everything else. */
interface PastedAddress {
  name: string
  phone: string
  address: string
}

const phoneForm = /(?:\+?86[- ]?)?(1[3-9]\d)[- ]?(\d{4})[- ]?(\d{4})(?!\d)/
const labels = /(?:收货人|收件人|姓名|联系电话|手机号码?|电话|收货地址|所在地区|详细地址|地址)\s*[:：]?\s*/g

/** Reads a copied address, with or without words before its parts. A text without a phone number is none. */
export function readPastedAddress(text: string): PastedAddress | undefined {
  const [found, ...parts] = phoneForm.exec(text) ?? []
  if (!found) return undefined
  const rest = text.replace(found, '\n').replace(labels, '\n').split(/[\n,，;；\t]+/).map(part => part.trim()).filter(Boolean)
  // Without anything between them, a blank parts the name from the address.
  const pieces = rest.length === 1 ? rest[0]!.split(/\s+/) : rest
  const place = pieces.findIndex(piece => piece.length <= 8 && !/[省市区县路号]/.test(piece))
  const [name = ''] = place < 0 ? [] : pieces.splice(place, 1)
  return pieces.length ? { name, phone: parts.join(''), address: pieces.join(' ') } : undefined
}
