/**
 * Layout of a text in a square picture: font size and line breaks. Sizes are in units of a card 750 units wide; `unit`
 * is the number of pixels per unit.
 */
const CARD = 750
const MARGIN_TOP = 80
const MARGIN_SIDE = 70
const FIRST_SIZE = 80
const LARGEST = 120
const SMALLEST = 32

export const grounds = ['#f8f8f8', '#f5f5f5', '#fafafa', '#fff5f5', '#f5fff5', '#f5f5ff', '#fffaf5', '#faf5ff', '#f0f8ff', '#f5fffa', '#fffef5', '#faf0e6']

interface TextLayout {
  /** Width of the square. All values are in pixels. */
  width: number
  lines: string[]
  size: number
  /** Distance between two lines. */
  step: number
  top: number
  left: number
}

export function layOutText(written: string, unit: number): TextLayout {
  const text = written.trimEnd()
  const px = (units: number) => Math.round(units * unit)
  const [width, left, above] = [px(CARD), px(MARGIN_SIDE), px(MARGIN_TOP)]
  const room = { width: width - 2 * left, height: width - 2 * above }
  const lineHeight = (size: number) => Math.round(size * 1.3)
  const fits = (lines: string[], size: number) => lines.length === 1 || lines.length * lineHeight(size) <= room.height

  let size = px(FIRST_SIZE)
  let lines = textWrapByWidth(text, room.width, size)
  if (!fits(lines, size)) {
    for (let units = LARGEST; units >= SMALLEST; units -= 2) {
      size = px(units)
      lines = textWrapByWidth(text, room.width, size)
      if (lines.length * lineHeight(size) <= room.height) break
    }
  }

  const step = spread(lines.length, size, lineHeight(size), room.height, px(60))
  const spare = room.height - lines.length * step
  return { width, lines, size, step, left, top: above + Math.max(0, spare / 2) }
}

/** Widens the line spacing to fill the card, or narrows it to fit, within limits. */
function spread(count: number, size: number, height: number, room: number, usual: number) {
  const spare = room - count * height
  if (count < 2 || Math.abs(size - usual) < 5) return height
  return spare >= 0
    ? Math.min(height + Math.floor(spare / (count - 1)), Math.round(size * 1.5))
    : Math.max(height - Math.floor(-spare / count), size * 1.1)
}

/** The character at this position, with all of its code units. */
function getNextChar(text: string, place: number) {
  const char = String.fromCodePoint(text.codePointAt(place)!)
  return char.length === 1 && text[place + 1] === '\u20E3' ? text.slice(place, place + 2) : char
}

const isWhitespace = (char: string) => /^[ \t\n\r]/.test(char)
const isEnglishChar = (char: string) => /^[A-Z\d]/i.test(char)

const emojiRanges = [[0x1D000, 0x1F9FF], [0x2100, 0x27FF], [0x2B05, 0x2B07], [0x2934, 0x2935], [0x3297, 0x3299]] as const
const emojis = new Set([0x00A9, 0x00AE, 0x303D, 0x3030, 0x2B55, 0x2B1C, 0x2B1B, 0x2B50])

function isEmoji(char: string) {
  const code = char.codePointAt(0)!
  return char.endsWith('\u20E3') || emojis.has(code) || emojiRanges.some(([from, to]) => code >= from && code <= to)
}

/** Estimated width of a character in pixels. */
function getCharWidth(char: string, size: number) {
  if (isWhitespace(char)) return size * 0.3
  if (isEnglishChar(char)) return size * 0.6
  if (isEmoji(char)) return size * 1.15
  return size * (/^[!-/:-@[-`{-~]/.test(char) ? 0.5 : 1)
}

const trimEnd = (line: string) => line.replace(/[ \t\r]+$/, '')

/** Wraps the text. Keeps its own line breaks if no line is too long. */
export function textWrapByWidth(text: string, width: number, size: number): string[] {
  const lines: string[] = []
  let line = ''
  let filled = 0
  const end = () => {
    lines.push(trimEnd(line))
    line = ''
    filled = 0
  }

  for (let place = 0, char = ''; place < text.length; place += char.length) {
    char = getNextChar(text, place)
    if (char === '\n') {
      end()
      continue
    }
    if (!line && isWhitespace(char)) continue
    const next = filled + getCharWidth(char, size)
    if (!line || (isEmoji(char) ? next < width : next <= width)) {
      line += char
      filled = next
      continue
    }
    if (!isWhitespace(char) && place + char.length < text.length) return simpleTextWrap(text, width, size)
    end()
    if (!isWhitespace(char)) line = char
  }
  if (line) end()
  return lines
}

/** Fills each line. English words after a space aren't split. Repeated spaces are kept. */
function simpleTextWrap(text: string, width: number, size: number): string[] {
  const widthOf = (part: string) => {
    let sum = 0
    for (let place = 0, char = ''; place < part.length; place += char.length) sum += getCharWidth(char = getNextChar(part, place), size)
    return sum
  }
  const lines: string[] = []
  let line = ''
  let filled = 0

  for (let place = 0, char = ''; place < text.length; place += char.length) {
    char = getNextChar(text, place)
    if (char === '\n') {
      lines.push(line)
      line = ''
      filled = 0
      continue
    }
    const next = filled + getCharWidth(char, size)
    if (!line || next <= width) {
      line += char
      filled = next
      continue
    }
    const cut = Math.max(line.lastIndexOf(' '), line.lastIndexOf('\t'), line.lastIndexOf('\r'))
    lines.push(cut < 0 ? line : line.slice(0, cut))
    line = cut < 0 ? char : line.slice(cut + 1) + char
    filled = widthOf(line)
  }
  lines.push(line)
  return lines.map(trimEnd)
}
