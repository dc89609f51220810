/**
 * Layout of a text in a square picture: font size and line breaks. The constants are in units: the picture is 750 units
 * wide.
 */
const PICTURE_WIDTH = 750
const MARGIN_TOP = 80
const MARGIN_SIDE = 70
const DEFAULT_FONT_SIZE = 80
const MAX_FONT_SIZE = 120
const MIN_FONT_SIZE = 32
/** Texts of about this font size keep the usual line height. The lines of others are spread over the picture. */
const UNSTRETCHED_FONT_SIZE = 60

export const backgrounds = [
  '#f8f8f8',
  '#f5f5f5',
  '#fafafa',
  '#fff5f5',
  '#f5fff5',
  '#f5f5ff',
  '#fffaf5',
  '#faf5ff',
  '#f0f8ff',
  '#f5fffa',
  '#fffef5',
  '#faf0e6',
]

interface TextLayout {
  /** Width of the square. All values are in pixels. */
  width: number
  lines: string[]
  fontSize: number
  /** Distance between two lines. */
  lineStep: number
  top: number
  left: number
}

export function layOutText(source: string, pixelsPerUnit: number): TextLayout {
  const text = source.trimEnd()
  const toPixels = (units: number) => Math.round(units * pixelsPerUnit)
  const [width, left, marginTop] = [toPixels(PICTURE_WIDTH), toPixels(MARGIN_SIDE), toPixels(MARGIN_TOP)]
  const area = { width: width - 2 * left, height: width - 2 * marginTop }
  const getLineHeight = (size: number) => Math.round(size * 1.3)
  const fits = (lines: string[], size: number) => lines.length * getLineHeight(size) <= area.height

  let fontSize = toPixels(DEFAULT_FONT_SIZE)
  let lines = textWrapByWidth(text, area.width, fontSize)
  if (!fits(lines, fontSize)) {
    // Starts above the default size: in rare cases a larger text fits, because its lines break elsewhere.
    for (let units = MAX_FONT_SIZE; units >= MIN_FONT_SIZE; units -= 2) {
      fontSize = toPixels(units)
      lines = textWrapByWidth(text, area.width, fontSize)
      if (fits(lines, fontSize)) break
    }
  }

  const lineStep = getLineStep(
    lines.length,
    fontSize,
    getLineHeight(fontSize),
    area.height,
    toPixels(UNSTRETCHED_FONT_SIZE),
  )
  const spareHeight = area.height - lines.length * lineStep
  return { width, lines, fontSize, lineStep, left, top: marginTop + Math.max(0, spareHeight / 2) }
}

/** Widens the line spacing to fill the picture, or narrows it to fit, within limits. */
function getLineStep(lineCount: number, size: number, lineHeight: number, maxHeight: number, unstretchedSize: number) {
  const spareHeight = maxHeight - lineCount * lineHeight
  if (lineCount < 2 || Math.abs(size - unstretchedSize) < 5) return lineHeight
  return spareHeight >= 0
    ? Math.min(lineHeight + Math.floor(spareHeight / (lineCount - 1)), Math.round(size * 1.5))
    : Math.max(lineHeight - Math.floor(-spareHeight / lineCount), size * 1.1)
}

/** The character at this position, with all of its code units. */
function getNextChar(text: string, index: number) {
  const char = String.fromCodePoint(text.codePointAt(index)!)
  return char.length === 1 && text[index + 1] === '\u20E3' ? text.slice(index, index + 2) : char // a digit in a keycap
}

const isWhitespace = (char: string) => /^[ \t\n\r]/.test(char)
const isEnglishChar = (char: string) => /^[A-Z\d]/i.test(char)

const emojiRanges = [
  [0x1d000, 0x1f9ff],
  [0x2100, 0x27ff],
  [0x2b05, 0x2b07],
  [0x2934, 0x2935],
  [0x3297, 0x3299],
] as const
const emojis = new Set([0x00a9, 0x00ae, 0x303d, 0x3030, 0x2b55, 0x2b1c, 0x2b1b, 0x2b50])

function isEmoji(char: string) {
  const code = char.codePointAt(0)!
  return char.endsWith('\u20E3') || emojis.has(code) || emojiRanges.some(([from, to]) => code >= from && code <= to)
}

/** Estimated width of a character in pixels. */
function getCharWidth(char: string, size: number) {
  if (isWhitespace(char)) return size * 0.3
  if (isEnglishChar(char)) return size * 0.6
  if (isEmoji(char)) return size * 1.15
  const isAsciiPunctuation = /^[!-/:-@[-`{-~]/.test(char)
  return size * (isAsciiPunctuation ? 0.5 : 1)
}

const trimEnd = (line: string) => line.replace(/[ \t\r]+$/, '')

/**
 * Splits the text into lines of at most this width in pixels. `size` is the font size. Here, lines only end at line
 * breaks, at spaces that no longer fit, and before the text's last character. If anything else doesn't fit,
 * `wrapWholeText` wraps the whole text instead.
 */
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
    const newLineWidth = lineWidth + getCharWidth(char, size)
    // An emoji may not touch the edge.
    if (!line || (isEmoji(char) ? newLineWidth < width : newLineWidth <= width)) {
      line += char
      lineWidth = newLineWidth
      continue
    }
    if (!isWhitespace(char) && index + char.length < text.length) return wrapWholeText(text, width, size)
    // A space is dropped. The text's last character gets its own line.
    endLine()
    if (!isWhitespace(char)) line = char
  }
  if (line) endLine()
  return lines
}

/** Fills each line. English words after a space aren't split. Repeated spaces are kept. */
function wrapWholeText(text: string, width: number, size: number): string[] {
  const getWidth = (part: string) => {
    let sum = 0
    for (let index = 0, char = ''; index < part.length; index += char.length) {
      char = getNextChar(part, index)
      sum += getCharWidth(char, size)
    }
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
    const newLineWidth = lineWidth + getCharWidth(char, size)
    if (!line || newLineWidth <= width) {
      line += char
      lineWidth = newLineWidth
      continue
    }
    const lastSpace = Math.max(line.lastIndexOf(' '), line.lastIndexOf('\t'), line.lastIndexOf('\r'))
    lines.push(lastSpace < 0 ? line : line.slice(0, lastSpace))
    line = lastSpace < 0 ? char : line.slice(lastSpace + 1) + char
    lineWidth = getWidth(line)
  }
  lines.push(line)
  return lines.map(trimEnd)
}
