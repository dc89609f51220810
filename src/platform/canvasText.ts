/** Measures texts in the current font, like the context of a canvas. */
export type TextMeasure = Pick<CanvasRenderingContext2D, 'measureText'>

const clean = (text: unknown) => String(text ?? '').replaceAll(/\s+/g, ' ').trim()

function fits(pen: TextMeasure, text: string, maxWidth: number) {
  const width = text ? pen.measureText(text).width : 0
  return width <= maxWidth && (width > 0 || !text)
}

/** Returns the text, shortened with "..." if it is too wide. */
export function truncateCanvasText(pen: TextMeasure, text: unknown, maxWidth: number) {
  const whole = clean(text)
  if (!(maxWidth > 0)) return ''
  if (fits(pen, whole, maxWidth)) return whole
  let dots = '...'
  while (dots && !fits(pen, dots, maxWidth)) dots = dots.slice(1)
  let beginning = ''
  for (const letter of whole) {
    if (!fits(pen, beginning + letter + dots, maxWidth)) break
    beginning += letter
  }
  return beginning + dots
}

/** Breaks lines between any two characters, as Chinese does. If the text is too long, the last line ends in "...". */
export function wrapCanvasText(pen: TextMeasure, text: unknown, maxWidth: number, maxLines: number) {
  const lines: string[] = []
  if (!(maxWidth > 0) || !(maxLines > 0)) return lines
  const letters = [...clean(text)]
  let line = ''
  for (const [index, letter] of letters.entries()) {
    if (fits(pen, line + letter, maxWidth)) {
      line += letter
      continue
    }
    const rest = letters.slice(index).join('')
    if (line && lines.length >= maxLines - 1) return [...lines, truncateCanvasText(pen, line + rest, maxWidth)]
    if (line) lines.push(line)
    if (!fits(pen, letter, maxWidth)) return [...lines, truncateCanvasText(pen, rest, maxWidth)].filter(Boolean)
    line = letter
  }
  return line ? [...lines, line] : lines
}
