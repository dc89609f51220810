/**
 * Whether the text contains each word that the user has typed, in upper or lower case, with blanks or commas between
 * them. An empty search matches everything.
 */
export function matchesSearch(text: string, typed: string) {
  const lowerCaseText = text.toLowerCase()
  return typed
    .toLowerCase()
    .split(/[\s，、]+/)
    .every(word => lowerCaseText.includes(word))
}
