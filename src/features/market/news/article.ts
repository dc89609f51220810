import type { NewsRecord } from '@/api/news'
import { markdownToParagraphs, markdownToText, normalizeMarketNewsMarkdownFields } from '@/domain/market/newsText'
import type { NewsParagraph } from '@/domain/market/newsText'
import { openPage } from '@/platform/pages'
import { formatPublished, formatAgoOrDate } from './times'

declare module '@/screen/changes' {
  interface ChangingRecords {
    article: Pick<Article, 'liked' | 'likes'>
  }
}

export interface Article {
  /** Empty if the server sends none. Then the article has no page of its own. */
  id: string
  title: string
  summary: string
  /** The whole text, without markup. */
  content: string
  source: string
  avatar: string
  /** Empty without an author. */
  authorId: string
  followed: boolean
  cover: string
  likes: number
  liked: boolean
  comments: number
  /** Publication time, as shown in lists. */
  time: string
}

/** The market's own news always have this name and avatar. */
const ownSource = { name: '算力新闻', avatar: '/art/avatar-sea.webp' }

export function readArticle(row: NewsRecord): Article {
  const { title, summary, contentText } = normalizeMarketNewsMarkdownFields(row)
  const source = row.source || '市场快讯'
  return {
    id: String(row.id || ''),
    title,
    summary: summary || '暂无摘要',
    content: contentText || summary,
    source,
    avatar: source === ownSource.name ? ownSource.avatar : row.author_avatar,
    authorId: String(row.author_uid || ''),
    followed: row.is_followed,
    cover: row.cover_url,
    likes: row.like_count,
    liked: row.is_liked,
    comments: row.comment_count,
    get time() { return formatPublished(row.created_at) }, // a getter, because the text ages: 昨天
  }
}

const withoutSpaces = (text: string) => text.replace(/\s/g, '')

/** The summary, then the content. Without the summary, if the content begins with the same text. */
export function toParagraphs(summary = '', content = ''): NewsParagraph[] {
  const summaryText = markdownToText(summary)
  const paragraphs = markdownToParagraphs(content)
  const isRepeated = withoutSpaces(paragraphs.map(({ text }) => text).join('')).startsWith(withoutSpaces(summaryText))
  return isRepeated ? paragraphs : [{ text: summaryText, headingLevel: 0 }, ...paragraphs]
}

export function readFullArticle(row: NewsRecord, id: string) {
  const { summary } = normalizeMarketNewsMarkdownFields(row)
  return {
    ...readArticle(row),
    id,
    paragraphs: toParagraphs(summary, row.content),
    get time() { return formatAgoOrDate(row.created_at) }, // after a day the date and the time of day, where lists show 昨天
  }
}

type ArticlePreview = Pick<Article, 'id' | 'title' | 'source' | 'time' | 'summary' | 'content'>
const previews = new Map<string, ArticlePreview>()

/**
 * Opens an article. Its page shows the data of the list until the rest is loaded. They aren't passed in the address,
 * where anyone could change them.
 */
export function openArticle(article: ArticlePreview) {
  previews.set(article.id, article)
  return openPage('/pages/trends/news-detail', { id: article.id })
}

export const getPreview = (id: string) => previews.get(id)

export const isArticleId = (id: unknown) => Number(id) > 0 && Number.isFinite(Number(id))
