/** Number of characters before the match that still leave it visible. */
const MAX_LEADING = 14

/** The part of a long text around the match, in one line. */
export function excerpt(text: string, words: string) {
  const line = text.replace(/\s+/g, ' ')
  const index = line.toLowerCase().indexOf(words.trim().toLowerCase())
  return index > MAX_LEADING ? `…${line.slice(index - MAX_LEADING / 2)}` : line
}
