import { encode } from 'uqr'

/** A QR code that stays readable when a third of it is covered. It has no white edge: leave some room. */
export function encodeQr(text: string) {
  const { size, data } = encode(text, { ecc: 'H', border: 0 })
  return { size, isDark: (row: number, column: number) => data[row]?.[column] === true }
}

/** Draws the code as large as whole pixels allow, in the middle of the square. */
export function paintQr(context: CanvasRenderingContext2D, text: string, { x, y, size, color = '#16181C' }: { x: number, y: number, size: number, color?: string }) {
  const code = encodeQr(text)
  const dot = Math.max(1, Math.floor(size / code.size))
  const edge = Math.floor((size - dot * code.size) / 2)
  context.fillStyle = color
  for (let row = 0; row < code.size; row++) {
    for (let column = 0; column < code.size; column++) {
      if (code.isDark(row, column)) context.fillRect(x + edge + column * dot, y + edge + row * dot, dot, dot)
    }
  }
}

/** Pixels of each module, and the width in modules of the white edge that scanners need. */
const MODULE = 12
const EDGE = 4

/** Draws a code as a picture to save and send. `edge` is the share of the width that the white edge takes on each side. */
export function drawQr(text: string) {
  const size = encodeQr(text).size * MODULE
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = size + 2 * EDGE * MODULE
  const context = canvas.getContext('2d')!
  context.fillStyle = '#FFF'
  context.fillRect(0, 0, canvas.width, canvas.height)
  paintQr(context, text, { x: EDGE * MODULE, y: EDGE * MODULE, size })
  return { url: canvas.toDataURL(), edge: EDGE * MODULE / canvas.width }
}
