/** The part of a canvas context that measures texts in the current font. */
export type TextMeasure = Pick<CanvasRenderingContext2D, 'measureText'>

const normalizeSpaces = (text: unknown) =>
  String(text ?? '')
    .replaceAll(/\s+/g, ' ')
    .trim()

function fits(context: TextMeasure, text: string, maxWidth: number) {
  if (!text) return true
  const { width } = context.measureText(text)
  return width > 0 && width <= maxWidth // 0: the text couldn't be measured
}

/** Returns the text, shortened with "..." if it is too wide. */
export function truncateCanvasText(context: TextMeasure, text: unknown, maxWidth: number) {
  const fullText = normalizeSpaces(text)
  if (!(maxWidth > 0)) return ''
  if (fits(context, fullText, maxWidth)) return fullText
  let ellipsis = '...'
  while (ellipsis && !fits(context, ellipsis, maxWidth)) ellipsis = ellipsis.slice(1)
  let beginning = ''
  for (const letter of fullText) {
    if (!fits(context, beginning + letter + ellipsis, maxWidth)) break
    beginning += letter
  }
  return beginning + ellipsis
}

/** Breaks lines between any two characters, as in Chinese. If the text is too long, the last line ends in "...". */
export function wrapCanvasText(context: TextMeasure, text: unknown, maxWidth: number, maxLines: number) {
  const lines: string[] = []
  if (!(maxWidth > 0) || !(maxLines > 0)) return lines
  const letters = [...normalizeSpaces(text)]
  let line = ''
  for (const [index, letter] of letters.entries()) {
    if (fits(context, line + letter, maxWidth)) {
      line += letter
      continue
    }
    const rest = letters.slice(index).join('')
    if (line && lines.length >= maxLines - 1) return [...lines, truncateCanvasText(context, line + rest, maxWidth)]
    if (line) lines.push(line)
    const isLineTooNarrow = !fits(context, letter, maxWidth) // for even one character
    if (isLineTooNarrow) return [...lines, truncateCanvasText(context, rest, maxWidth)].filter(Boolean)
    line = letter
  }
  return line ? [...lines, line] : lines
}
