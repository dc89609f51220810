import type { Locator } from '@playwright/test'

/** Reads the QR code in a picture on the page. */
export async function readQrPicture(picture: Locator) {
  const modules = await picture.evaluate((image: HTMLImageElement) => {
    const { naturalWidth: width } = image
    const context = new OffscreenCanvas(width, width).getContext('2d')!
    context.drawImage(image, 0, 0)
    const { data } = context.getImageData(0, 0, width, width)
    const isDark = (x: number, y: number) => data[4 * (y * width + x)]! < 128
    // The white margin is equally wide on all sides. The position marker in the corner is a square of seven modules.
    let margin = 0
    while (!isDark(margin, margin)) margin += 1
    let markerEnd = margin
    while (isDark(markerEnd, margin)) markerEnd += 1
    const moduleSize = (markerEnd - margin) / 7
    const moduleCount = Math.round((width - 2 * margin) / moduleSize)
    /** The middle of each module, in pixels. */
    const centers = Array.from({ length: moduleCount }, (_, index) => Math.floor(margin + (index + 0.5) * moduleSize))
    return centers.map(y => centers.map(x => isDark(x, y)))
  })
  return readQr(modules)
}

/**
 * Decodes a QR code of error correction level H from its modules, for versions up to 15. Implements the standard by itself, so that
 * mistakes of the package that draws the codes are found. Doesn't correct errors, because a drawn code has none.
 */
export function readQr(isDark: boolean[][]) {
  const size = isDark.length
  const version = (size - 17) / 4
  const readBit = (row: number, column: number) => Number(isDark[row]![column]!)
  /** Modules of the patterns, which contain no data. */
  const isFixed = markFixedModules(size, version)

  // A mask inverts some modules. Its number is beside the first marker, and masked itself.
  const maskNumber = [2, 3, 4].reduce((bits, column) => bits * 2 + readBit(8, column), 0) ^ 0b101
  /** By mask number: a module is inverted where the function returns 0. */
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
        if (!isFixed[row]![column]) bits.push(readBit(row, column) ^ Number(masks[maskNumber]!(row, column) === 0))
      }
    }
  }
  const codewords = Array.from({ length: Math.floor(bits.length / 8) }, (_, index) => Number.parseInt(bits.slice(index * 8, index * 8 + 8).join(''), 2))
  return readText(joinBlocks(codewords, version), version)
}

function markFixedModules(size: number, version: number) {
  const fixed = Array.from({ length: size }, () => Array.from({ length: size }, () => false))
  const mark = (row: number, column: number, height: number, width: number) => {
    for (let r = row; r < row + height; r++) for (let c = column; c < column + width; c++) fixed[r]![c] = true
  }
  // The three position markers, with the information about the format beside them.
  mark(0, 0, 9, 9)
  mark(0, size - 8, 9, 8)
  mark(size - 8, 0, 8, 9)
  // The timing patterns.
  mark(6, 0, 1, size)
  mark(0, 6, size, 1)
  // The version.
  if (version >= 7) {
    mark(0, size - 11, 6, 3)
    mark(size - 11, 0, 3, 6)
  }
  // The alignment patterns: a grid without the corners that have position markers.
  if (version > 1) {
    const count = Math.floor(version / 7) + 2
    const step = Math.floor((version * 8 + count * 3 + 5) / (count * 4 - 4)) * 2
    const first = 6
    const last = size - 7
    const centers = [first, ...Array.from({ length: count - 1 }, (_, index) => last - index * step).reverse()]
    for (const row of centers) {
      for (const column of centers) {
        const isMarker = (row === first && column === first) || (row === first && column === last) || (row === last && column === first)
        if (!isMarker) mark(row - 2, column - 2, 5, 5)
      }
    }
  }
  return fixed
}

/** Codewords for error correction in each block, and the number of blocks. For level H, by version. */
const correctionPerBlock = [0, 17, 28, 22, 16, 22, 28, 26, 26, 24, 28, 24, 28, 22, 24, 24]
const blockCounts = [0, 1, 1, 2, 4, 4, 4, 5, 6, 8, 8, 11, 11, 16, 16, 18]

/** Codewords of several blocks are interleaved. The last blocks may be one codeword longer. */
function joinBlocks(codewords: number[], version: number) {
  const blockCount = blockCounts[version]!
  const shortLength = Math.floor(codewords.length / blockCount) - correctionPerBlock[version]!
  const firstLongBlock = blockCount - codewords.length % blockCount
  const blocks: number[][] = Array.from({ length: blockCount }, () => [])
  let next = 0
  for (let index = 0; index <= shortLength; index++) {
    for (const [blockIndex, block] of blocks.entries()) {
      if (index < shortLength || blockIndex >= firstLongBlock) block.push(codewords[next++]!)
    }
  }
  return blocks.flat()
}

function readText(data: number[], version: number) {
  const bits = data.map(byte => byte.toString(2).padStart(8, '0')).join('')
  if (bits.slice(0, 4) !== '0100') throw new Error('The QR code isn\'t in byte mode')
  const start = version < 10 ? 12 : 20
  const length = Number.parseInt(bits.slice(4, start), 2)
  const bytes = Uint8Array.from({ length }, (_, index) => Number.parseInt(bits.slice(start + index * 8, start + index * 8 + 8), 2))
  return new TextDecoder().decode(bytes)
}
