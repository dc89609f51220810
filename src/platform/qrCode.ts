import { encode } from 'uqr'

/** A QR code consists of small squares, called modules. Scanners need a white margin around it, the quiet zone. */

/** Encodes a text so that the code stays readable when a third of it is covered. Without a quiet zone. */
export function encodeQr(text: string) {
  const { size, data } = encode(text, { ecc: 'H', border: 0 })
  return { size, isDark: (row: number, column: number) => data[row]?.[column] === true }
}

/** Draws the code in the middle of a square, as large as possible with whole pixels for each module. */
export function paintQr(
  context: CanvasRenderingContext2D,
  text: string,
  { x, y, size, color = '#16181C' }: { x: number; y: number; size: number; color?: string },
) {
  const code = encodeQr(text)
  const modulePixels = Math.max(1, Math.floor(size / code.size))
  const margin = Math.floor((size - modulePixels * code.size) / 2)
  context.fillStyle = color
  for (let row = 0; row < code.size; row++) {
    for (let column = 0; column < code.size; column++) {
      if (code.isDark(row, column))
        context.fillRect(
          x + margin + column * modulePixels,
          y + margin + row * modulePixels,
          modulePixels,
          modulePixels,
        )
    }
  }
}

const MODULE_PIXELS = 12
const QUIET_ZONE_MODULES = 4

/**
 * Draws a code with its quiet zone, as a picture to save and send. `edge` is the quiet zone's width, as a share of the
 * picture's width.
 */
export function createQrPicture(text: string) {
  const size = encodeQr(text).size * MODULE_PIXELS
  const quietZone = QUIET_ZONE_MODULES * MODULE_PIXELS
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = size + 2 * quietZone
  const context = canvas.getContext('2d')!
  context.fillStyle = '#FFF'
  context.fillRect(0, 0, canvas.width, canvas.height)
  paintQr(context, text, { x: quietZone, y: quietZone, size })
  return { url: canvas.toDataURL(), edge: quietZone / canvas.width }
}
