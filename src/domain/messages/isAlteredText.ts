const characters: Record<string, string> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  '#39': "'",
  '#039': "'",
  nbsp: ' ',
}

const unescapeHtml = (text: string) =>
  text.replace(/&(amp|lt|gt|quot|apos|#0?39|nbsp);/g, (_, name: string) => characters[name]!)

/** The id of a listing, whose message is JSON. Servers may format that anew, and change punctuation in its texts. */
function readListingId(text: string) {
  if (!text.startsWith('{')) return undefined
  for (const json of [text, unescapeHtml(text), unescapeHtml(unescapeHtml(text))]) {
    try {
      return (JSON.parse(json) as { id?: string | number }).id
    } catch {
      /* the text is escaped */
    }
  }
}

/**
 * Whether both texts are the same, or a server could have made the second one from the first: by escaping HTML, by
 * covering a word (**), or by storing it in an old database, which has no emoji. Some of those write question marks
 * instead. Messages with the same listing count as the same.
 */
export function isAlteredText(sent: string, stored: string) {
  if (!sent) return false
  const listingId = readListingId(sent)
  if (listingId !== undefined && String(listingId) === String(readListingId(stored))) return true
  const hasEmoji = /[\u{10000}-\u{10FFFF}]/u.test(sent)
  const ignored = hasEmoji ? /[\u{10000}-\u{10FFFF}\u200D\uFE0F?\s]/gu : /\s/g
  // Twice: some servers escape a text when they receive it, and again when they send it.
  const normalize = (text: string) => unescapeHtml(unescapeHtml(text)).replace(ignored, '')
  return matchesPattern(normalize(sent), normalize(stored))
}

/**
 * In `pattern`, the signs that cover a word stand for one or more characters: 加我**聊 matches 加我微信聊. A regular
 * expression would be shorter, but takes too long for a text with many such signs.
 */
function matchesPattern(text: string, pattern: string) {
  const [start, ...parts] = pattern.split(/[*＊□■●]+/) as [string, ...string[]]
  const end = parts.pop()
  if (end === undefined) return text === pattern
  if (!text.startsWith(start) || !text.endsWith(end)) return false
  let position = start.length
  for (const part of parts) {
    const index = text.indexOf(part, position + 1) // 1: the covered word has at least one character
    if (index < 0) return false
    position = index + part.length
  }
  return position < text.length - end.length
}
