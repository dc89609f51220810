import { randomInt } from 'node:crypto'
import { crc32, deflateSync } from 'node:zlib'

/** Size of the picture, in the units of all positions in this file. */
export const PUZZLE = { width: 330, height: 155 }
/** Width of the piece with its knob. */
export const PIECE = 54

/** Pixels per unit, for high-resolution screens. */
const SCALE = 2

type Color = [red: number, green: number, blue: number]
/** For the gap in the picture. */
const DARK: Color = [20, 26, 32]
/** For the edge of the piece. */
const WHITE: Color = [255, 255, 255]
/** The farthest hills first. */
const HILL_COLORS: Color[] = [
  [199, 211, 220],
  [150, 170, 186],
  [96, 118, 137],
  [52, 68, 84],
]

/** Draws random hills under a sun. A bitmap, because SVG markup would reveal the position of the gap. */
export function drawPuzzle(gapX: number) {
  const gapY = randomInt(20, PUZZLE.height - PIECE - 10)
  const getColumnColors = createScenery()
  const getGapCoverage = (x: number, y: number, margin = 0) => getPieceCoverage(x - gapX, y - gapY, margin)
  return {
    picture: toPng(0, PUZZLE.width, x => {
      const colorAt = getColumnColors(x)
      return y => [mixColors(colorAt(y), DARK, getGapCoverage(x, y) * 0.55), 1]
    }),
    piece: toPng(gapX, PIECE, x => {
      const colorAt = getColumnColors(x)
      return y => {
        const coverage = getGapCoverage(x, y)
        const edgeCoverage = coverage - getGapCoverage(x, y, 1.2)
        return [mixColors(colorAt(y), WHITE, edgeCoverage), coverage]
      }
    }),
  }
}

/**
 * Coverage of a point by the piece, from 0 to 1. The piece is a square with knobs on the right and on top, shrunk by
 * `margin`.
 */
function getPieceCoverage(x: number, y: number, margin: number) {
  if (x < 0 || y < 0 || x > PIECE || y > PIECE) return 0
  // Distances from the edge of each shape: those from its centre, minus its radius or half its width. Negative: inside.
  const square = Math.max(Math.abs(x - 21), Math.abs(y - 33)) - 20
  const right = Math.hypot(x - 44, y - 33) - 8
  const above = Math.hypot(x - 21, y - 10) - 8
  return Math.min(1, Math.max(0, 0.5 - (Math.min(square, right, above) + margin) * SCALE))
}

/** Returns a function from x to a function from y to the colour. */
function createScenery() {
  const hills = HILL_COLORS.map((color, index) => ({
    color,
    meanY: 48 + index * 26, // from the top
    swing: randomInt(8, 16),
    length: randomInt(18, 46),
    start: randomInt(100),
  }))
  const sun = { x: randomInt(40, 290), y: randomInt(24, 50), radius: randomInt(12, 20) }
  return (x: number) => {
    const hillTops = hills.map(({ meanY, swing, length, start }) => meanY + swing * Math.sin(x / length + start))
    const sunHalfHeight = Math.sqrt(Math.max(0, sun.radius ** 2 - (x - sun.x) ** 2))
    return (y: number): Color =>
      hills[hillTops.findLastIndex(top => y > top)]?.color ??
      (Math.abs(y - sun.y) < sunHalfHeight ? [255, 150, 80] : [233, 239, 244])
  }
}

const mixColors = (one: Color, other: Color, share: number) =>
  share ? (one.map((value, index) => value + (other[index]! - value) * share) as Color) : one

/** Draws the columns from `left` on. `getColumn` returns a colour and its opacity. */
function toPng(left: number, width: number, getColumn: (x: number) => (y: number) => [Color, number]) {
  const [columns, rows] = [width * SCALE, PUZZLE.height * SCALE]
  const rowLength = columns * 4 + 1 // each row starts with its filter type, 0
  const pixels = Buffer.alloc(rows * rowLength)
  for (let column = 0; column < columns; column++) {
    const getPixel = getColumn(left + column / SCALE)
    for (let row = 0; row < rows; row++) {
      const [color, opacity] = getPixel(row / SCALE)
      pixels.set(color, row * rowLength + column * 4 + 1)
      pixels[row * rowLength + column * 4 + 4] = opacity * 255
    }
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(columns, 0)
  header.writeUInt32BE(rows, 4)
  header.set([8, 6], 8) // 8 bits per channel, RGBA
  const file = Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1A\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(pixels)),
    chunk('IEND'),
  ])
  return `data:image/png;base64,${file.toString('base64')}`
}

function chunk(name: string, data = Buffer.alloc(0)) {
  const body = Buffer.concat([Buffer.from(name), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}
