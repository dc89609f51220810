import { encode } from 'uqr'

/** A code that can still be read when a third of it is covered. There is no quiet zone around it; leave some room. */
export function encodeQr(text: string) {
  const { size, data } = encode(text, { ecc: 'H', border: 0 })
  return { size, isDark: (row: number, column: number) => data[row]?.[column] === true }
}
