/**
 * Estimated widths of characters relative to the font size. The poster's height depends on its lines, and has to be
 * known before there is a canvas to measure them.
 */

const relativeWidths: [RegExp, number][] = [
  [/\s/, 0.4],
  [/[\u0100-\uFFFF]/, 1], // Chinese characters and punctuation
  [/[WM@%]/, 0.95],
  [/[A-Z]/, 0.75],
  [/\d/, 0.64],
  [/[a-z]/, 0.58],
]

const estimateCharacterWidth = (character: string, fontSize: number) =>
  (relativeWidths.find(([pattern]) => pattern.test(character))?.[1] ?? 0.5) * fontSize

export const estimateWidth = (text: string, fontSize: number) =>
  [...text].reduce((width, character) => width + estimateCharacterWidth(character, fontSize), 0)

/** Adds an ellipsis, and cuts the text so that both fit. */
export function shorten(text: string, maxWidth: number, fontSize: number) {
  const characters = [...text]
  while (characters.length && estimateWidth(`${characters.join('')}…`, fontSize) > maxWidth) characters.pop()
  return `${characters.join('')}…`
}

/** Breaks between any two characters, as usual in Chinese. An empty text is one empty line. */
export function splitTextLines(text: string, maxWidth: number, fontSize: number) {
  const lines = ['']
  let width = 0
  for (const character of text) {
    const characterWidth = estimateCharacterWidth(character, fontSize)
    if (lines.at(-1) && width + characterWidth > maxWidth) {
      lines.push('')
      width = 0
    }
    lines[lines.length - 1] += character
    width += characterWidth
  }
  return lines
}

/** Characters that can't begin a line. */
const closingMarks = /^[，。！？：；、）】》”’,.!?:;]+/

/** At most `maxLines` lines, the last with an ellipsis if the text is longer. No lines for a blank text. */
export function splitTextLinesWithEllipsis(text: string, maxWidth: number, maxLines: number, fontSize: number) {
  const plain = text.replace(/\s+/g, ' ').trim()
  if (!plain) return []
  const lines = splitTextLines(plain, maxWidth, fontSize)
  for (let index = 1; index < lines.length; index++) {
    const [marks] = closingMarks.exec(lines[index]!) ?? ['']
    lines[index - 1] += marks
    lines[index] = lines[index]!.slice(marks.length)
  }
  if (!lines.at(-1)) lines.pop() // it had only closing marks
  if (lines.length <= maxLines) return lines
  return [...lines.slice(0, maxLines - 1), shorten(lines[maxLines - 1]!, maxWidth, fontSize)]
}
