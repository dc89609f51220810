import { createMarketComment, createMarketNewsComment, getMarketComments, getMarketNewsComments } from '@/api/news'
import type { MarketCommentPage, MarketCommentRecord } from '@/api/news'
import type { Id, Paging } from '@/api/parameters'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { useAppStore } from '@/session/store'

/** The subject of the comments: an article or a category. */
export type CommentSubject = { article: string } | { category: string }

export const fetchComments = (subject: CommentSubject, paging: Paging) =>
  'article' in subject ? getMarketNewsComments(subject.article, paging) : getMarketComments({ ...subject, ...paging })

/** Stored on the phone until its outcome is known, so the field names have to stay. */
interface NewComment {
  /** The subject. */
  about: CommentSubject
  /** Id of the comment that it replies to, or 0. */
  parent_id: Id
  content: string
}

/** The newest comments, the new one, or nothing. */
export type NewCommentReply = MarketCommentPage | MarketCommentRecord | null

/** Maximum number of pages to search for a comment. */
const MAX_PAGES = 20

/**
 * Fetches the pages that can contain a new comment, one after the other: only the first one, or for a reply all up to
 * the page with the comment `parent_id`.
 */
async function* fetchPages({ about, parent_id }: NewComment) {
  for (let page = 1; page <= MAX_PAGES; page++) {
    const { list } = (await fetchComments(about, { page, limit: 50 })).data
    const rows = list.flatMap(row => [row, ...(row.replies ?? [])])
    yield rows
    if (!parent_id || !list.length || rows.some(({ id }) => String(id) === String(parent_id))) return
  }
  throw new Error(`The comment is not on the first ${MAX_PAGES} pages`)
}

/** Writes a comment or a reply. */
export const marketCommentCall = createIdempotentCall('market_comment', {
  async send({ about, ...comment }: NewComment): Promise<NewCommentReply> {
    const reply = await ('article' in about
      ? createMarketNewsComment(about.article, comment)
      : createMarketComment({ ...about, ...comment }))
    return reply.data
  },
  async existingIds(comment) {
    const ids: Id[] = []
    for await (const rows of fetchPages(comment)) ids.push(...rows.map(({ id }) => id))
    return ids
  },
  async find(comment, isNew) {
    const { uid } = useAppStore()
    const isOwnComment = (row: MarketCommentRecord) =>
      isNew(row.id) && String(row.uid) === String(uid) && row.content === comment.content
    for await (const rows of fetchPages(comment)) {
      const ownComment = rows.find(isOwnComment)
      if (ownComment) return ownComment
    }
  },
  scope: JSON.stringify,
  action: () => '发送这条评论',
})
