import type { NewsRecord } from '@/api/news'

/** A paragraph without markup. The server's news can contain Markdown, simple HTML, or both. */
export interface NewsParagraph {
  text: string
  /** 1 to 6; 0 for body text. */
  headingLevel: number
}

const namedCharacters: Record<string, string> = { nbsp: ' ', amp: '&', lt: '<', gt: '>', quot: '"', '#39': '\'' }

/** Empty for code points that don't exist. */
function toCharacter(code: number) {
  const exists = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff)
  return exists ? String.fromCodePoint(code) : ''
}

function toLines(source = '') {
  return source // decoded first, because tags can be escaped, too: &lt;b&gt;
    .replace(/&(nbsp|amp|lt|gt|quot|#39);/gi, (_, name: string) => namedCharacters[name.toLowerCase()]!)
    .replace(/&#(\d+);/g, (_, digits: string) => toCharacter(Number(digits)))
    .replace(/&#x([\da-f]+);/gi, (_, digits: string) => toCharacter(Number.parseInt(digits, 16)))
    .replace(/\r\n?/g, '\n')
    .replace(/<br\s*\/?>|<\/(?:p|div|li|h[1-6]|tr)>/gi, '\n')
    .replace(/<[/!]?[a-z-][^>]*>/gi, '') // not the signs in "H100 < 22 万，A100 > 9 万"
    .split('\n')
}

/** Also accepts `##标题` without a space. A single # without a space is a hashtag. */
const readHeading = (line: string) => /^\s{0,3}(#{1,6})\s+(.+)$/.exec(line) ?? /^\s{0,3}(#{2,6})([^#\s].*)$/.exec(line)

function withoutBlockMarks(line: string) {
  if (/^\s*(?:`{3}|~{3})/.test(line)) return '' // start or end of a code block
  if (/^\s{0,3}([-*_])(?:\s*\1){2,}\s*$/.test(line)) return '' // horizontal rule
  const unquoted = line.replace(/^\s{0,3}>+\s?/, '')
  const heading = readHeading(unquoted)?.[2]
  return (heading?.trimEnd().replace(/\s#{1,6}$/, '') ?? unquoted)
    .replace(/^\s{0,3}(?:[-*+]|\d+[.)])\s+/, '') // bullet or number of a list
    .replace(/^\[[ xX]\]\s+/, '') // checkbox of a task list
}

/**
 * Pictures, links, code, and emphasised or escaped text. Only the first group of each pattern remains. The order
 * matters: each pattern works on the result of the previous one.
 */
const inlineMarks = [
  /!\[([^\]]*)\]\([^)]+\)/g,
  /\[([^\]]+)\]\([^)]+\)/g,
  /\[([^\]]+)\]\[[^\]]*\]/g,
  /`([^`]+)`/g,
  /~~([^~]+)~~/g,
  /\*{3}([^*]+)\*{3}/g,
  /_{3}([^_]+)_{3}/g,
  /\*{2}([^*]+)\*{2}/g,
  /_{2}([^_]+)_{2}/g,
  /\*([^*]+)\*/g,
  /_([^_]+)_/g,
  /\\([\\`*{}[\]()#+\-.!_>])/g,
]

const cleanLine = (line: string) =>
  inlineMarks.reduce((text, mark) => text.replace(mark, '$1'), withoutBlockMarks(line)).replace(/[ \t]+/g, ' ').trim()

export function markdownToText(source: string | undefined, { preserveLineBreaks = false } = {}) {
  const lines = toLines(source).map(cleanLine).filter(Boolean)
  return preserveLineBreaks ? lines.join('\n') : lines.join(' ').replace(/\s+/g, ' ')
}

export const markdownToParagraphs = (source: string): NewsParagraph[] => toLines(source)
  .map(line => ({ text: cleanLine(line), headingLevel: readHeading(line)?.[1]?.length ?? 0 }))
  .filter(({ text }) => text)

/** An article's texts without markup. The content replaces a missing summary. */
export function normalizeMarketNewsMarkdownFields({ title, summary, content }: Pick<NewsRecord, 'title' | 'summary' | 'content'>) {
  const contentText = markdownToText(content, { preserveLineBreaks: true })
  return { title: markdownToText(title), summary: markdownToText(summary.trim() ? summary : contentText), contentText }
}
