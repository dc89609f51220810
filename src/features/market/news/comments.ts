import type { MarketCommentRecord } from '@/api/news'
import type { ShownComment } from '@/domain/comments/comment'
import { formatAgoOrDate } from './times'

/** A comment or a reply. One that was just written may have no id yet; then it can't be liked or replied to. */
export interface MarketComment extends ShownComment {
  id: string
  /** Unique among all comments on all pages. */
  key: string
  uid: string
  /** Id of the comment that it replies to. Empty for a comment. */
  parentId: string
}

interface CommentAuthor {
  uid: string
  name: string
}

/** Name of the user whom a reply addresses, unless that is the author of the comment above. */
export function getReplyToName({ uid, name }: CommentAuthor, parent?: CommentAuthor) {
  if (uid && parent?.uid) return uid === parent.uid ? '' : name
  return name === parent?.name ? '' : name
}

function readComment(subjectKey: string, row: MarketCommentRecord, parent?: MarketComment): MarketComment {
  const id = String(row.id || '')
  const parentId = parent?.id ?? (Number(row.parent_id) === 0 ? '' : String(row.parent_id ?? ''))
  return {
    id,
    key: `${subjectKey} ${id || [row.uid, row.created_at, row.content].join(' ')}`,
    uid: String(row.uid || ''),
    parentId,
    name: row.nickname.trim() || '匿名用户',
    avatar: row.avatar,
    text: row.content.trim(),
    // A getter, because the text ages: 12分钟前.
    get time() {
      return formatAgoOrDate(row.created_at)
    },
    likes: row.like_count,
    liked: row.is_liked,
    replyToName: parentId
      ? getReplyToName({ uid: String(row.reply_to_uid || ''), name: row.reply_to_nickname.trim() }, parent)
      : undefined,
    replyCount: row.reply_count,
  }
}

/** The server sends replies inside their comment, or as rows of the list. In the result they are always rows. */
export const readComments = (subjectKey: string, rows: readonly MarketCommentRecord[]) =>
  rows.flatMap((row): MarketComment[] => {
    const comment = readComment(subjectKey, row)
    return [comment, ...(row.replies ?? []).map(reply => readComment(subjectKey, reply, comment))]
  })

export interface Thread {
  comment: MarketComment
  replies: MarketComment[]
}

/** Two levels: a reply to a reply joins the same thread. A reply without a loaded comment is a thread of its own. */
export function toThreads(comments: readonly MarketComment[]): Thread[] {
  const commentsById = new Map(comments.filter(({ id }) => id).map(comment => [comment.id, comment]))
  function getTopComment(comment: MarketComment) {
    const visited = new Set([comment])
    let topComment = comment
    while (true) {
      const parent = commentsById.get(topComment.parentId)
      if (!parent) return topComment
      if (visited.has(parent)) return comment // the replies refer to each other in a circle
      visited.add(parent)
      topComment = parent
    }
  }

  const topComments = comments.filter(comment => getTopComment(comment) === comment)
  const repliesByTopComment = new Map(topComments.map(comment => [comment, [] as MarketComment[]]))
  for (const comment of comments) {
    const topComment = getTopComment(comment)
    if (topComment !== comment) repliesByTopComment.get(topComment)?.push(comment)
  }
  return [...repliesByTopComment].map(([comment, replies]) => ({
    comment: { ...comment, replyCount: Math.max(comment.replyCount ?? 0, replies.length) },
    replies: replies.map(reply => ({ ...reply, replyCount: undefined })),
  }))
}
