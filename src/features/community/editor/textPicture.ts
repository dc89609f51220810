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

const getLineHeight = (fontSize: number) => Math.round(fontSize * 1.3)

export function layOutText(source: string, pixelsPerUnit: number): TextLayout {
  const text = source.trimEnd()
  const toPixels = (units: number) => Math.round(units * pixelsPerUnit)
  const width = toPixels(PICTURE_WIDTH)
  const left = toPixels(MARGIN_SIDE)
  const marginTop = toPixels(MARGIN_TOP)
  const maxWidth = width - 2 * left
  const maxHeight = width - 2 * marginTop
  const fits = (lines: string[], fontSize: number) => lines.length * getLineHeight(fontSize) <= maxHeight

  let fontSize = toPixels(DEFAULT_FONT_SIZE)
  let lines = textWrapByWidth(text, maxWidth, fontSize)
  if (!fits(lines, fontSize)) {
    // Starts above the default size: in rare cases a larger text fits, because its lines break elsewhere.
    for (let units = MAX_FONT_SIZE; units >= MIN_FONT_SIZE; units -= 2) {
      fontSize = toPixels(units)
      lines = textWrapByWidth(text, maxWidth, fontSize)
      if (fits(lines, fontSize)) break
    }
  }

  const keepsLineHeight = lines.length < 2 || Math.abs(fontSize - toPixels(UNSTRETCHED_FONT_SIZE)) < 5
  const lineStep = keepsLineHeight ? getLineHeight(fontSize) : getStretchedLineStep(lines.length, fontSize, maxHeight)
  const spareHeight = maxHeight - lines.length * lineStep
  return { width, lines, fontSize, lineStep, left, top: marginTop + Math.max(0, spareHeight / 2) }
}

/** Widens the line spacing to fill the height, or narrows it to fit, within limits. */
function getStretchedLineStep(lineCount: number, fontSize: number, maxHeight: number) {
  const lineHeight = getLineHeight(fontSize)
  const spareHeight = maxHeight - lineCount * lineHeight
  return spareHeight >= 0
    ? Math.min(lineHeight + Math.floor(spareHeight / (lineCount - 1)), Math.round(fontSize * 1.5))
    : Math.max(lineHeight - Math.floor(-spareHeight / lineCount), fontSize * 1.1)
}

/** A character includes the mark U+20E3 after it, which draws a keycap around it. */
const splitCharacters = (text: string) => text.match(/.\u20E3?/gsu) ?? []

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

/** Splits the text into lines of at most this width in pixels. `size` is the font size. */
export const textWrapByWidth = (text: string, width: number, size: number): string[] =>
  getOwnLines(text, width, size) ?? text.split('\n').flatMap(paragraph => wrapParagraph(paragraph, width, size))

/**
 * The lines as the user wrote them, or undefined if one is too long. There are two exceptions: a space that doesn't fit
 * is dropped and ends the line, and the text's last character can get a line of its own.
 */
function getOwnLines(text: string, width: number, size: number) {
  const lines: string[] = []
  let line = ''
  let lineWidth = 0
  const endLine = () => {
    lines.push(trimEnd(line))
    line = ''
    lineWidth = 0
  }

  const characters = splitCharacters(text)
  for (const [index, char] of characters.entries()) {
    if (char === '\n') {
      endLine()
      continue
    }
    if (!line && isWhitespace(char)) continue
    const newLineWidth = lineWidth + getCharWidth(char, size)
    const fits = isEmoji(char) ? newLineWidth < width : newLineWidth <= width // an emoji may not touch the edge
    if (!line || fits) {
      line += char
      lineWidth = newLineWidth
    } else if (isWhitespace(char)) {
      endLine()
    } else if (index === characters.length - 1) {
      endLine()
      line = char
    } else {
      return undefined
    }
  }
  if (line) endLine()
  return lines
}

/** Fills each line. English words after a space aren't split. Repeated spaces are kept. */
function wrapParagraph(paragraph: string, width: number, size: number) {
  const lines: string[] = []
  let line = ''
  let lineWidth = 0
  for (const char of splitCharacters(paragraph)) {
    const newLineWidth = lineWidth + getCharWidth(char, size)
    if (!line || newLineWidth <= width) {
      line += char
      lineWidth = newLineWidth
      continue
    }
    const lastSpace = Math.max(line.lastIndexOf(' '), line.lastIndexOf('\t'), line.lastIndexOf('\r'))
    lines.push(lastSpace < 0 ? line : line.slice(0, lastSpace))
    line = lastSpace < 0 ? char : line.slice(lastSpace + 1) + char
    lineWidth = splitCharacters(line).reduce((sum, part) => sum + getCharWidth(part, size), 0)
  }
  lines.push(line)
  return lines.map(trimEnd)
}
