/** Number of characters before the match that still leave it visible. */
const MAX_LEADING_CHARACTERS = 14

/** The text in one line. If the match would be out of sight, the text starts shortly before it. */
export function getExcerpt(text: string, keyword: string) {
  const line = text.replace(/\s+/g, ' ')
  const index = line.toLowerCase().indexOf(keyword.trim().toLowerCase())
  return index > MAX_LEADING_CHARACTERS ? `…${line.slice(index - MAX_LEADING_CHARACTERS / 2)}` : line
}
