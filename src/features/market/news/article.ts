import type { NewsRecord } from '@/api/news'
import { markdownToParagraphs, normalizeMarketNewsMarkdownFields } from '@/domain/market/newsText'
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
    // A getter, because the text ages: 昨天.
    get time() {
      return formatPublished(row.published_at)
    },
  }
}

const withoutSpaces = (text: string) => text.replace(/\s/g, '')

/**
 * The summary, then the content. Without the summary, if the content begins with the same text. Both are without
 * markup.
 */
function joinParagraphs(summary: string, content: NewsParagraph[]): NewsParagraph[] {
  const isRepeated = withoutSpaces(content.map(({ text }) => text).join('')).startsWith(withoutSpaces(summary))
  return isRepeated ? content : [{ text: summary, headingLevel: 0 }, ...content]
}

export function readFullArticle(row: NewsRecord, id: string) {
  const { summary } = normalizeMarketNewsMarkdownFields(row)
  return {
    ...readArticle(row),
    id,
    paragraphs: joinParagraphs(summary, markdownToParagraphs(row.content)),
    // After a day the date and the time of day, where lists show 昨天.
    get time() {
      return formatAgoOrDate(row.published_at)
    },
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

/**
 * What the list has said about an article. Its texts are without markup already, and cleaning them twice would change
 * them.
 */
export function getPreview(id: string) {
  const preview = previews.get(id)
  if (!preview) return undefined
  const lines = preview.content.split('\n').filter(Boolean)
  const content = lines.map(text => ({ text, headingLevel: 0 }))
  return { ...preview, paragraphs: joinParagraphs(preview.summary, content) }
}

export const isArticleId = (id: unknown) => Number(id) > 0 && Number.isFinite(Number(id))
