/** In signs: so much may stand before the words that were looked for, and they are still in sight. */
const ROOM = 14

/** A line of a long text that shows what was looked for. */
export function excerpt(text: string, words: string) {
  const line = text.replace(/\s+/g, ' ')
  const place = line.toLowerCase().indexOf(words.trim().toLowerCase())
  return place > ROOM ? `…${line.slice(place - ROOM / 2)}` : line
}
