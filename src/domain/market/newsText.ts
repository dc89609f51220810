import type { NewsRecord } from '@/api/news'
import { closeGaps, GAP, htmlToLines } from './newsHtml'

/** A paragraph without markup. The server's news can contain Markdown, simple HTML, or both. */
export interface NewsParagraph {
  text: string
  /** 1 to 6; 0 for body text. */
  headingLevel: number
}

/** Also accepts `##标题` without a space. A single # without a space is a hashtag. */
const readHeading = (line: string) => /^\s{0,3}(#{1,6})\s+(.+)$/.exec(line) ?? /^\s{0,3}(#{2,6})([^#\s].*)$/.exec(line)

function withoutBlockMarks(line: string) {
  if (/^\s*(?:`{3}|~{3})/.test(line)) return '' // start or end of a code block
  if (/^[\s|:*_-]*$/.test(line)) return '' // horizontal rule, or the line below the head of a table
  const unquoted = line.replace(/^\s{0,3}>+(?![\d=¥￥])\s?/, '') // not the sign in ">10 台"
  const heading = readHeading(unquoted)?.[2]
  const content = heading === undefined ? unquoted : heading.trimEnd().replace(/\s#{1,6}$/, '') // "标题 #"
  return content
    .replace(/^\s{0,3}(?:[-*+]|\d{1,2}[.)])\s+/, '') // bullet or number of a list
    .replace(/^\[[ xX]\]\s+/, '') // checkbox of a task list
    .replace(/^\s*\|(.*)\|\s*$/, '$1') // outer borders of a table
}

// Signs that are text although they look like marks are replaced by characters that no text has, until the marks are
// gone.
const OFFSET = 0xe000
const hideSigns = (text: string) =>
  text.replace(/[!-/:-@[-`{-~]/g, sign => String.fromCharCode(sign.charCodeAt(0) + OFFSET))
const restoreSigns = (text: string) =>
  text.replace(/[\ue021-\ue07e]/g, sign => String.fromCharCode(sign.charCodeAt(0) - OFFSET))

/** 4\*8; `a*b`. Not a ` after a letter or a digit: 6`，8`. */
const escapedOrCode = /\\([\\`*{}[\]()#+\-.!_>~|])|(?<![a-z\d])`(?! )([^`]*[^`\s])`(?![a-z\d])/gi

/**
 * [链接](http://x); [参考][1]. Not in "[8卡](全新)" or "[现货][含税]": a link's target is a URL, and a reference a number or
 * empty.
 */
const link = /!?\[([^[\]]*)\]\((?=[^)\s]*(?:[/:#]|\.[a-z]))[^)]*\)|\[([^[\]]+)\]\[\d*\]/gi

/**
 * Marks between a letter or a digit and a number hide digits, or mean a power or a range: 139**1234; x**2; 8~~10 万.
 * They aren't that if they surround only a number and its unit: H100**22万**元.
 */
const numberMark = String.raw`\b[*~]+\d(?![\d.,]*[\p{L}%]*[*~])`
/** Bold and struck text. */
const strong = new RegExp(String.raw`(?<!\*)(?!${numberMark})(\*{2,3}|~~)(?!\s)(.+?)(?<!\s)\1`, 'gu')

/**
 * Italic text. Not in formulas and models, where a mark follows a letter, a digit, a bracket or %: (1+2)*8*(1+13%);
 * MZ_V8P_1T.
 */
const italic = /(?<![\p{L}\p{N}\p{Pe}%*])(\*|_{1,3})(?!\s|\1)(.+?)(?<!\s)\1(?![\p{L}\p{N}*])/gu

/** Removes all marks. */
function cleanLine(line: string) {
  const text = withoutBlockMarks(line)
    .replace(escapedOrCode, (_, escaped?: string, code?: string) => hideSigns(escaped ?? code!))
    .replace(link, (_, label?: string, referenceLabel?: string) => label ?? referenceLabel!)
    .replace(/\*{4,}/g, hideSigns) // 138****5678
    .replace(strong, `${GAP}$2${GAP}`)
    .replace(strong, `${GAP}$2${GAP}`) // struck text can be bold
    .replace(italic, `${GAP}$2${GAP}`)
  return restoreSigns(closeGaps(text)).replace(/\s+/g, ' ').trim()
}

export function markdownToText(source: string | undefined, { preserveLineBreaks = false } = {}) {
  return htmlToLines(source)
    .map(cleanLine)
    .filter(Boolean)
    .join(preserveLineBreaks ? '\n' : ' ')
}

export const markdownToParagraphs = (source: string): NewsParagraph[] =>
  htmlToLines(source)
    .map(line => ({ text: cleanLine(line), headingLevel: readHeading(line)?.[1]?.length ?? 0 }))
    .filter(({ text }) => text)

/** An article's texts without markup. The content replaces a missing summary. */
export function normalizeMarketNewsMarkdownFields(article: Pick<NewsRecord, 'title' | 'summary' | 'content'>) {
  const contentText = markdownToText(article.content, { preserveLineBreaks: true })
  return {
    title: markdownToText(article.title),
    summary: markdownToText(article.summary) || contentText.replaceAll('\n', ' '),
    contentText,
  }
}
