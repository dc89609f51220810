import type { NewsRecord } from '@/api/news'
import { markdownToParagraphs, markdownToText, normalizeMarketNewsMarkdownFields } from '@/domain/market/newsText'
import type { NewsParagraph } from '@/domain/market/newsText'
import { openPage } from '@/platform/pages'
import { formatPublished, formatSaid } from './times'

declare module '@/screen/changes' {
  interface ChangingRecords {
    article: Pick<Article, 'liked' | 'likes'>
  }
}

export interface Article {
  /** Missing where the server doesn't say it: then it can only be read here. */
  id: string
  title: string
  summary: string
  /** The whole text, cleaned. */
  content: string
  source: string
  face: string
  /** Missing when nobody stands behind it. */
  authorId: string
  followed: boolean
  cover: string
  likes: number
  liked: boolean
  comments: number
  /** When it was published, in the words of a list. */
  time: string
}

/** The market's own news have one face, whatever their rows say. */
const house = { name: '算力新闻', face: '/art/avatar-sea.webp' }

export function readArticle(row: NewsRecord): Article {
  const { title, summary, contentText } = normalizeMarketNewsMarkdownFields(row)
  const source = row.source || '市场快讯'
  return {
    id: String(row.id || ''),
    title,
    summary: summary || '暂无摘要',
    content: contentText || summary,
    source,
    face: source === house.name ? house.face : row.author_avatar,
    authorId: Number(row.author_uid) === 0 ? '' : String(row.author_uid ?? ''),
    followed: row.is_followed,
    cover: row.cover_url,
    likes: row.like_count,
    liked: row.is_liked,
    comments: row.comment_count,
    get time() { return formatPublished(row.created_at) },
  }
}

const letters = (text: string) => text.replace(/\s/g, '')

/** The summary leads, unless it is how the text begins: nobody wants to read that twice. */
export function toParagraphs(summary = '', content = ''): NewsParagraph[] {
  const lead = markdownToText(summary)
  const paragraphs = markdownToParagraphs(content)
  const repeats = letters(paragraphs.map(({ text }) => text).join('')).startsWith(letters(lead))
  return repeats ? paragraphs : [{ text: lead, headingLevel: 0 }, ...paragraphs]
}

export function readFullArticle(row: NewsRecord, id: string) {
  const { summary } = normalizeMarketNewsMarkdownFields(row)
  return {
    ...readArticle(row),
    id,
    paragraphs: toParagraphs(summary, row.content),
    get time() { return formatSaid(row.created_at) },
  }
}

type Glimpse = Pick<Article, 'id' | 'title' | 'source' | 'time' | 'summary' | 'content'>
const seen = new Map<string, Glimpse>()

/** Opens an article, also one of few words: what a list has shown of it is there at once. An address never brings it, anybody could write that. */
export function openArticle(article: Glimpse) {
  seen.set(article.id, article)
  return openPage('/pages/trends/news-detail', { id: article.id })
}

export const seenOf = (id: string) => seen.get(id)

export const isArticleId = (id: unknown) => Number(id) > 0 && Number.isFinite(Number(id))
