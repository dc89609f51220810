import { firstGiven, firstTruthy } from '@/domain/fields'
import { markdownToParagraphs, markdownToText, normalizeMarketNewsMarkdownFields } from '@/domain/market/newsText'
import type { NewsParagraph } from '@/domain/market/newsText'
import { readNumber } from '@/domain/readNumber'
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

const isYes = (row: unknown, ...names: string[]) => ['true', '1', 'yes'].includes(String(firstGiven(row, ...names)).toLowerCase())

export const readLiked = (row: unknown) => isYes(row, 'is_liked', 'liked', 'like_status', 'is_like')

/** The market's own news have one face, whatever their rows say. */
const house = { name: '算力新闻', face: '/art/avatar-sea.webp' }

const published = ['PublishedAt', 'published_at', 'CreatedAt', 'created_at']

export function readArticle(row: unknown): Article {
  const { title, summary, contentText } = normalizeMarketNewsMarkdownFields(row)
  const source = String(firstTruthy(row, 'Source', 'source') ?? '市场快讯')
  const author = firstTruthy(row, 'AuthorUID', 'AuthorID', 'author_uid', 'author_id', 'uid', 'user_id', 'publisher_uid')
  return {
    id: String(firstTruthy(row, 'ID', 'id') ?? ''),
    title,
    summary: summary || '暂无摘要',
    content: contentText || summary,
    source,
    face: source === house.name ? house.face : String(firstTruthy(row, 'AuthorAvatar', 'author_avatar', 'avatar', 'user_avatar') ?? ''),
    authorId: Number(author) === 0 ? '' : String(author ?? ''),
    followed: isYes(row, 'is_followed', 'is_follow', 'followed', 'follow_status'),
    cover: String(firstTruthy(row, 'CoverURL', 'cover_url') ?? ''),
    likes: readNumber(firstTruthy(row, 'LikeCount', 'like_count')),
    liked: readLiked(row),
    comments: readNumber(firstTruthy(row, 'CommentCount', 'comment_count')),
    get time() { return formatPublished(firstTruthy(row, ...published)) },
  }
}

const letters = (text: string) => text.replace(/\s/g, '')

/** The summary leads, unless it is how the text begins: nobody wants to read that twice. */
export function toParagraphs(summary: unknown, content: unknown): NewsParagraph[] {
  const lead = markdownToText(summary)
  const paragraphs = markdownToParagraphs(content)
  const repeats = letters(paragraphs.map(({ text }) => text).join('')).startsWith(letters(lead))
  return repeats ? paragraphs : [{ text: lead, headingLevel: 0 }, ...paragraphs]
}

export function readFullArticle(row: unknown, id: string) {
  const { summary } = normalizeMarketNewsMarkdownFields(row)
  return {
    ...readArticle(row),
    id,
    paragraphs: toParagraphs(summary, firstTruthy(row, 'Content', 'content')),
    get time() { return formatSaid(firstTruthy(row, ...published)) },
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
