/** Number of characters before the match that still leave it visible. */
const ROOM = 14

/** The part of a long text around the match, in one line. */
export function excerpt(text: string, words: string) {
  const line = text.replace(/\s+/g, ' ')
  const place = line.toLowerCase().indexOf(words.trim().toLowerCase())
  return place > ROOM ? `…${line.slice(place - ROOM / 2)}` : line
}
