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
    get time() {
      return formatAgoOrDate(row.created_at)
    }, // a getter, because the text ages: 12分钟前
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
    for (let parent = commentsById.get(topComment.parentId); parent; parent = commentsById.get(topComment.parentId)) {
      if (visited.has(parent)) return comment // the replies refer to each other in a circle
      visited.add(parent)
      topComment = parent
    }
    return topComment
  }

  const threads = new Map<MarketComment, Thread>()
  for (const comment of comments) if (getTopComment(comment) === comment) threads.set(comment, { comment, replies: [] })
  for (const comment of comments) {
    const topComment = getTopComment(comment)
    if (topComment !== comment) threads.get(topComment)?.replies.push(comment)
  }
  return [...threads.values()].map(({ comment, replies }) => ({
    comment: { ...comment, replyCount: Math.max(comment.replyCount ?? 0, replies.length) },
    replies: replies.map(reply => ({ ...reply, replyCount: undefined })),
  }))
}
