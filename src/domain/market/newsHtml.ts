const namedCharacters: Record<string, string> = {
  nbsp: ' ',
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  ldquo: '“',
  rdquo: '”',
  hellip: '…',
  mdash: '—',
  ndash: '–',
  middot: '·',
  bull: '•',
  times: '×',
  plusmn: '±',
  le: '≤',
  ge: '≥',
  deg: '°',
  yen: '¥',
  rarr: '→',
  uarr: '↑',
  darr: '↓',
}

/** Empty for code points that don't exist. */
function toCharacter(code: number) {
  const exists = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff)
  return exists ? String.fromCodePoint(code) : ''
}

/** A zero-width space. Replaces each tag and mark within a line, until `closeGaps` runs. */
export const GAP = '\u200b'

/** Between two letters or digits, a gap becomes a blank: `<del>9800</del><b>9500</b>元` isn't 98009500元. */
export const closeGaps = (text: string) => text.replace(/\b\u200b+\b/g, ' ').replaceAll(GAP, '')

const inlineTags = `a abbr b big cite code del em font i img ins kbd label mark o:p q s small span strike strong time
  tt u var`.split(/\s+/)
const blockTags = `address article aside blockquote body br caption center colgroup dd details div dl dt fieldset
  figcaption figure footer form h1 h2 h3 h4 h5 h6 head header hr html legend li main menu nav ol p picture pre section
  summary table tbody td tfoot th thead title tr ul`.split(/\s+/)

function replaceTag(tag: string, tagName: string) {
  const name = tagName.toLowerCase()
  if (inlineTags.includes(name)) return GAP
  const isWord = !blockTags.includes(name) && !/[=/]/.test(tag) // <GPU>
  return isWord ? tag : '\n'
}

/** Between two cells of a row. Each cell can contain a paragraph. */
const cellBorder = /(?:<\/(?:p|div)>\s*)?<\/t[dh]>\s*<t[dh]\b[^>]*>(?:\s*<(?:p|div)\b[^>]*>)?/gi

const toExponent = (number: string) => number.replace(/./g, sign => '⁰¹²³⁴⁵⁶⁷⁸⁹'[Number(sign)] ?? '⁻')

/** The lines of a text that can contain HTML. Gaps replace the tags within a line. */
export function htmlToLines(source = '') {
  const text = source // decoded first, because tags can be escaped, too: &lt;b&gt;
    .replace(/&([a-z]+);/gi, (reference, name: string) => namedCharacters[name.toLowerCase()] ?? reference)
    .replace(/&#(x?[\da-f]+);/gi, (_, code: string) => toCharacter(Number(`0${code}`))) // 65 or x41
    .replace(/<!--.*?-->|<(script|style|svg)\b.*?<\/\1>/gis, '')
    .replace(cellBorder, ' | ')
    .replace(/<sup>(-?\d+)<\/sup>/gi, (_, exponent: string) => toExponent(exponent)) // 10³ isn't 103
    .replace(/<\/?(?:sub|sup|wbr)>/gi, '') // CO2 has no gap
    // Only attributes may follow a tag's name, so "a<b 时 k=2，c>1" stays.
    .replace(/<\/?([a-z][\w:-]*)(?:\s[\w\s:-]*=[^<>]*|\s*\/?)>/gi, replaceTag)
  return closeGaps(text).split(/\r\n?|\n/)
}
