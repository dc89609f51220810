import type { NewsRecord } from '@/api/news'

/** A paragraph without markup. The server's news can contain Markdown, simple HTML, or both. */
export interface NewsParagraph {
  text: string
  /** 1 to 6; 0 for body text. */
  headingLevel: number
}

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
const GAP = '\u200b'

/** Between two letters or digits, a gap becomes a blank: `<del>9800</del><b>9500</b>元` isn't 98009500元. */
const closeGaps = (text: string) => text.replace(/\b\u200b+\b/g, ' ').replaceAll(GAP, '')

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

function toLines(source = '') {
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

/** Also accepts `##标题` without a space. A single # without a space is a hashtag. */
const readHeading = (line: string) => /^\s{0,3}(#{1,6})\s+(.+)$/.exec(line) ?? /^\s{0,3}(#{2,6})([^#\s].*)$/.exec(line)

function withoutBlockMarks(line: string) {
  if (/^\s*(?:`{3}|~{3})/.test(line)) return '' // start or end of a code block
  if (/^[\s|:*_-]*$/.test(line)) return '' // horizontal rule, or the line below the head of a table
  const unquoted = line.replace(/^\s{0,3}>+(?![\d=¥￥])\s?/, '') // not the sign in ">10 台"
  const heading = readHeading(unquoted)?.[2]
  return (heading?.trimEnd().replace(/\s#{1,6}$/, '') ?? unquoted)
    .replace(/^\s{0,3}(?:[-*+]|\d{1,2}[.)])\s+/, '') // bullet or number of a list
    .replace(/^\[[ xX]\]\s+/, '') // checkbox of a task list
    .replace(/^\s*\|(.*)\|\s*$/, '$1') // outer borders of a table
}

// What is text although it looks like a mark is moved to characters that no text has, until the marks are gone.
const OFFSET = 0xe000
const asText = (text: string) =>
  text.replace(/[!-/:-@[-`{-~]/g, sign => String.fromCharCode(sign.charCodeAt(0) + OFFSET))
const restoreText = (text: string) =>
  text.replace(/[\ue021-\ue07e]/g, sign => String.fromCharCode(sign.charCodeAt(0) - OFFSET))

const escapedOrCode = /\\([\\`*{}[\]()#+\-.!_>~|])|(?<![a-z\d])`(?! )([^`]*[^`\s])`(?![a-z\d])/gi

/** Not in "[8卡](全新)" or "[现货][含税]": a link's target is a URL, and a reference a number or empty. */
const link = /!?\[([^[\]]*)\]\((?=[^)\s]*(?:[/:#]|\.[a-z]))[^)]*\)|\[([^[\]]+)\]\[\d*\]/gi

/**
 * Bold and struck text. A number right after a letter or a digit is bold only if the marks surround nothing else than
 * the number and its unit: H100**22万**元. Others are hidden digits, powers and ranges: 139**1234; x**2; 8~~10 万.
 */
const strong = /(?<!\*)(?!\b[*~]+\d(?![\d.,]*[\p{L}%]*[*~]))(\*{2,3}|~~)(?!\s)(.+?)(?<!\s)\1/gu

/** Not in formulas and models, where a mark follows a letter, a digit, a bracket or %: (1+2)*8*(1+13%); MZ_V8P_1T. */
const italic = /(?<![\p{L}\p{N}\p{Pe}%*])(\*|_{1,3})(?!\s|\1)(.+?)(?<!\s)\1(?![\p{L}\p{N}*])/gu

/** Removes all marks. */
function cleanLine(line: string) {
  const text = withoutBlockMarks(line)
    .replace(escapedOrCode, (_, escaped?: string, code?: string) => asText(escaped ?? code!))
    .replace(link, (_, label?: string, referenceLabel?: string) => label ?? referenceLabel!)
    .replace(/\*{4,}/g, asText) // 138****5678
    .replace(strong, `${GAP}$2${GAP}`)
    .replace(strong, `${GAP}$2${GAP}`) // struck text can be bold
    .replace(italic, `${GAP}$2${GAP}`)
  return restoreText(closeGaps(text)).replace(/\s+/g, ' ').trim()
}

export function markdownToText(source: string | undefined, { preserveLineBreaks = false } = {}) {
  return toLines(source)
    .map(cleanLine)
    .filter(Boolean)
    .join(preserveLineBreaks ? '\n' : ' ')
}

export const markdownToParagraphs = (source: string): NewsParagraph[] =>
  toLines(source)
    .map(line => ({ text: cleanLine(line), headingLevel: readHeading(line)?.[1]?.length ?? 0 }))
    .filter(({ text }) => text)

/** An article's texts without markup. The content replaces a missing summary. */
export function normalizeMarketNewsMarkdownFields({
  title,
  summary,
  content,
}: Pick<NewsRecord, 'title' | 'summary' | 'content'>) {
  const contentText = markdownToText(content, { preserveLineBreaks: true })
  return {
    title: markdownToText(title),
    summary: markdownToText(summary) || contentText.replaceAll('\n', ' '),
    contentText,
  }
}
