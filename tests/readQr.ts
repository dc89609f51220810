import type { Locator } from '@playwright/test'

/** Reads the QR code in a picture on the page. */
export async function readQrPicture(picture: Locator) {
  const modules = await picture.evaluate((image: HTMLImageElement) => {
    const { naturalWidth: width } = image
    const pen = new OffscreenCanvas(width, width).getContext('2d')!
    pen.drawImage(image, 0, 0)
    const { data } = pen.getImageData(0, 0, width, width)
    const isDark = (x: number, y: number) => data[4 * (y * width + x)]! < 128
    // The position marker in the corner is a square of seven modules. It is as far from the edge as the code's other
    // end.
    let edge = 0
    while (!isDark(edge, edge)) edge += 1
    let end = edge
    while (isDark(end, edge)) end += 1
    const module = (end - edge) / 7
    const middles = Array.from({ length: Math.round((width - 2 * edge) / module) }, (_, place) => Math.floor(edge + (place + 0.5) * module))
    return middles.map(y => middles.map(x => isDark(x, y)))
  })
  return readQr(modules)
}

/**
 * Decodes a QR code of error correction level H from its modules. Written after the standard, without the package that
 * draws the codes. Doesn't correct errors, because a drawn code has none.
 */
export function readQr(isDark: boolean[][]) {
  const size = isDark.length
  const version = (size - 17) / 4
  const dark = (row: number, column: number) => isDark[row]![column]!
  const isFixed = markFixedModules(size, version)

  // The mask's number is beside the first marker, and masked itself.
  const mask = [2, 3, 4].reduce((bits, column) => bits * 2 + Number(dark(8, column)), 0) ^ 0b101
  const masks = [
    (r: number, c: number) => (r + c) % 2,
    (r: number) => r % 2,
    (_: number, c: number) => c % 3,
    (r: number, c: number) => (r + c) % 3,
    (r: number, c: number) => (Math.floor(r / 2) + Math.floor(c / 3)) % 2,
    (r: number, c: number) => r * c % 2 + r * c % 3,
    (r: number, c: number) => (r * c % 2 + r * c % 3) % 2,
    (r: number, c: number) => ((r + c) % 2 + r * c % 3) % 2,
  ]

  // Bits run up and down in columns of two, beginning at the right. The column of the timing pattern is skipped.
  const bits: number[] = []
  for (let right = size - 1, up = true; right > 0; right -= 2, up = !up) {
    if (right === 6) right = 5
    for (let step = 0; step < size; step++) {
      const row = up ? size - 1 - step : step
      for (const column of [right, right - 1]) {
        if (!isFixed[row]![column]) bits.push(Number(dark(row, column)) ^ Number(masks[mask]!(row, column) === 0))
      }
    }
  }
  const codewords = Array.from({ length: Math.floor(bits.length / 8) }, (_, place) => Number.parseInt(bits.slice(place * 8, place * 8 + 8).join(''), 2))
  return readBytes(untangle(codewords, version), version)
}

function markFixedModules(size: number, version: number) {
  const fixed = Array.from({ length: size }, () => Array.from({ length: size }, () => false))
  const mark = (row: number, column: number, height: number, width: number) => {
    for (let r = row; r < row + height; r++) for (let c = column; c < column + width; c++) fixed[r]![c] = true
  }
  mark(0, 0, 9, 9)
  mark(0, size - 8, 9, 8)
  mark(size - 8, 0, 8, 9)
  mark(6, 0, 1, size)
  mark(0, 6, size, 1)
  if (version >= 7) {
    mark(0, size - 11, 6, 3)
    mark(size - 11, 0, 3, 6)
  }
  if (version > 1) {
    const count = Math.floor(version / 7) + 2
    const step = Math.floor((version * 8 + count * 3 + 5) / (count * 4 - 4)) * 2
    const centres = [6, ...Array.from({ length: count - 1 }, (_, place) => size - 7 - place * step).reverse()]
    for (const [line, row] of centres.entries()) {
      for (const [place, column] of centres.entries()) {
        const isCorner = [[0, 0], [0, count - 1], [count - 1, 0]].some(([l, p]) => l === line && p === place)
        if (!isCorner) mark(row - 2, column - 2, 5, 5)
      }
    }
  }
  return fixed
}

/** For level H, by version. */
const correctionPerBlock = [0, 17, 28, 22, 16, 22, 28, 26, 26, 24, 28, 24, 28, 22, 24, 24]
const blockCounts = [0, 1, 1, 2, 4, 4, 4, 5, 6, 8, 8, 11, 11, 16, 16, 18]

/** Codewords of several blocks are interleaved. The last blocks may be one codeword longer. */
function untangle(codewords: number[], version: number) {
  const count = blockCounts[version]!
  const short = Math.floor(codewords.length / count) - correctionPerBlock[version]!
  const firstLong = count - codewords.length % count
  const blocks: number[][] = Array.from({ length: count }, () => [])
  let next = 0
  for (let place = 0; place <= short; place++) {
    for (const [block, data] of blocks.entries()) if (place < short || block >= firstLong) data.push(codewords[next++]!)
  }
  return blocks.flat()
}

function readBytes(data: number[], version: number) {
  const bits = data.map(byte => byte.toString(2).padStart(8, '0')).join('')
  if (bits.slice(0, 4) !== '0100') throw new Error('The code has another mode than bytes')
  const start = version < 10 ? 12 : 20
  const length = Number.parseInt(bits.slice(4, start), 2)
  return new TextDecoder().decode(Uint8Array.from({ length }, (_, place) => Number.parseInt(bits.slice(start + place * 8, start + place * 8 + 8), 2)))
}
