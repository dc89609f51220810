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

export const backgrounds = ['#f8f8f8', '#f5f5f5', '#fafafa', '#fff5f5', '#f5fff5', '#f5f5ff', '#fffaf5', '#faf5ff', '#f0f8ff', '#f5fffa', '#fffef5', '#faf0e6']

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

export function layOutText(source: string, unit: number): TextLayout {
  const text = source.trimEnd()
  const px = (units: number) => Math.round(units * unit)
  const [width, left, marginTop] = [px(CARD), px(MARGIN_SIDE), px(MARGIN_TOP)]
  const area = { width: width - 2 * left, height: width - 2 * marginTop }
  const lineHeight = (size: number) => Math.round(size * 1.3)
  const fits = (lines: string[], size: number) => lines.length === 1 || lines.length * lineHeight(size) <= area.height

  let size = px(FIRST_SIZE)
  let lines = textWrapByWidth(text, area.width, size)
  if (!fits(lines, size)) {
    for (let units = LARGEST; units >= SMALLEST; units -= 2) {
      size = px(units)
      lines = textWrapByWidth(text, area.width, size)
      if (lines.length * lineHeight(size) <= area.height) break
    }
  }

  const step = getLineStep(lines.length, size, lineHeight(size), area.height, px(60))
  const spare = area.height - lines.length * step
  return { width, lines, size, step, left, top: marginTop + Math.max(0, spare / 2) }
}

/** Widens the line spacing to fill the card, or narrows it to fit, within limits. */
function getLineStep(count: number, size: number, height: number, area: number, defaultSize: number) {
  const spare = area - count * height
  if (count < 2 || Math.abs(size - defaultSize) < 5) return height
  return spare >= 0
    ? Math.min(height + Math.floor(spare / (count - 1)), Math.round(size * 1.5))
    : Math.max(height - Math.floor(-spare / count), size * 1.1)
}

/** The character at this position, with all of its code units. */
function getNextChar(text: string, index: number) {
  const char = String.fromCodePoint(text.codePointAt(index)!)
  return char.length === 1 && text[index + 1] === '\u20E3' ? text.slice(index, index + 2) : char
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
  let lineWidth = 0
  const endLine = () => {
    lines.push(trimEnd(line))
    line = ''
    lineWidth = 0
  }

  for (let index = 0, char = ''; index < text.length; index += char.length) {
    char = getNextChar(text, index)
    if (char === '\n') {
      endLine()
      continue
    }
    if (!line && isWhitespace(char)) continue
    const next = lineWidth + getCharWidth(char, size)
    if (!line || (isEmoji(char) ? next < width : next <= width)) {
      line += char
      lineWidth = next
      continue
    }
    if (!isWhitespace(char) && index + char.length < text.length) return simpleTextWrap(text, width, size)
    endLine()
    if (!isWhitespace(char)) line = char
  }
  if (line) endLine()
  return lines
}

/** Fills each line. English words after a space aren't split. Repeated spaces are kept. */
function simpleTextWrap(text: string, width: number, size: number): string[] {
  const widthOf = (part: string) => {
    let sum = 0
    for (let index = 0, char = ''; index < part.length; index += char.length) sum += getCharWidth(char = getNextChar(part, index), size)
    return sum
  }
  const lines: string[] = []
  let line = ''
  let lineWidth = 0

  for (let index = 0, char = ''; index < text.length; index += char.length) {
    char = getNextChar(text, index)
    if (char === '\n') {
      lines.push(line)
      line = ''
      lineWidth = 0
      continue
    }
    const next = lineWidth + getCharWidth(char, size)
    if (!line || next <= width) {
      line += char
      lineWidth = next
      continue
    }
    const cut = Math.max(line.lastIndexOf(' '), line.lastIndexOf('\t'), line.lastIndexOf('\r'))
    lines.push(cut < 0 ? line : line.slice(0, cut))
    line = cut < 0 ? char : line.slice(cut + 1) + char
    lineWidth = widthOf(line)
  }
  lines.push(line)
  return lines.map(trimEnd)
}
