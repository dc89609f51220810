import { randomInt } from 'node:crypto'
import { crc32, deflateSync } from 'node:zlib'

export const PUZZLE = { width: 330, height: 155 }
/** Width of the piece with its knob. */
export const PIECE = 54

/** Pixels per unit, for high-resolution screens. */
const SCALE = 2

type Color = [red: number, green: number, blue: number]

/** Draws random hills under a sun. A bitmap, because SVG markup would reveal the position of the gap. */
export function drawPuzzle(left: number) {
  const top = randomInt(20, PUZZLE.height - PIECE - 10)
  const scene = makeScene()
  const hole = (x: number, y: number, margin = 0) => coverage(x - left, y - top, margin)
  return {
    picture: toPng(0, PUZZLE.width, (x) => {
      const colorAt = scene(x)
      return y => [mix(colorAt(y), [20, 26, 32], hole(x, y) * 0.55), 1]
    }),
    piece: toPng(left, PIECE, (x) => {
      const colorAt = scene(x)
      return y => [mix(colorAt(y), [255, 255, 255], hole(x, y) - hole(x, y, 1.2)), hole(x, y)]
    }),
  }
}

/** Coverage of a point by the piece, from 0 to 1. The piece is a square with knobs on the right and on top, shrunk by `margin`. */
function coverage(x: number, y: number, margin: number) {
  if (x < 0 || y < 0 || x > PIECE || y > PIECE) return 0
  const square = Math.max(Math.abs(x - 21), Math.abs(y - 33)) - 20
  const right = Math.hypot(x - 44, y - 33) - 8
  const above = Math.hypot(x - 21, y - 10) - 8
  return Math.min(1, Math.max(0, 0.5 - (Math.min(square, right, above) + margin) * SCALE))
}

/** Returns a function from x to a function from y to the colour. */
function makeScene() {
  const hills = ([[199, 211, 220], [150, 170, 186], [96, 118, 137], [52, 68, 84]] as Color[]).map((color, index) => ({
    color,
    height: 48 + index * 26,
    swing: randomInt(8, 16),
    length: randomInt(18, 46),
    start: randomInt(100),
  }))
  const sun = { x: randomInt(40, 290), y: randomInt(24, 50), size: randomInt(12, 20) }
  return (x: number) => {
    const tops = hills.map(({ height, swing, length, start }) => height + swing * Math.sin(x / length + start))
    const glow = Math.sqrt(Math.max(0, sun.size ** 2 - (x - sun.x) ** 2))
    return (y: number): Color =>
      hills[tops.findLastIndex(top => y > top)]?.color ?? (Math.abs(y - sun.y) < glow ? [255, 150, 80] : [233, 239, 244])
  }
}

const mix = (one: Color, other: Color, share: number) =>
  share ? one.map((value, index) => value + (other[index]! - value) * share) as Color : one

/** Draws the columns from `left` on. `columnAt` returns a colour and its opacity. */
function toPng(left: number, width: number, columnAt: (x: number) => (y: number) => [Color, number]) {
  const [columns, rows] = [width * SCALE, PUZZLE.height * SCALE]
  const rowLength = columns * 4 + 1 // each row starts with its filter type, 0
  const pixels = Buffer.alloc(rows * rowLength)
  for (let column = 0; column < columns; column++) {
    const at = columnAt(left + column / SCALE)
    for (let row = 0; row < rows; row++) {
      const [color, opacity] = at(row / SCALE)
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
