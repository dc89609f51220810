import type { MarketCommentRecord } from '@/api/news'
import type { ShownComment } from '@/domain/comments/comment'
import { formatCommentTime } from './times'

/** A comment or a reply. One that was just written may have no id yet; then it can't be liked or replied to. */
export interface TalkComment extends ShownComment {
  id: string
  /** Unique among all comments on all pages. */
  key: string
  uid: string
  /** Id of the comment that it replies to. Empty for a comment. */
  parentId: string
}

interface Answered {
  uid: string
  name: string
}

/** Name of the user whom a reply addresses, unless that is the author of the comment above. */
export function getReplyTarget({ uid, name }: Answered, parent?: Answered) {
  if (uid && parent?.uid) return uid === parent.uid ? '' : name
  return name === parent?.name ? '' : name
}

function readComment(about: string, row: MarketCommentRecord, parent?: TalkComment): TalkComment {
  const id = String(row.id || '')
  const parentId = parent?.id ?? (Number(row.parent_id) === 0 ? '' : String(row.parent_id ?? ''))
  return {
    id,
    key: `${about} ${id || [row.uid, row.created_at, row.content].join(' ')}`,
    uid: String(row.uid || ''),
    parentId,
    name: row.nickname.trim() || '匿名用户',
    face: row.avatar,
    text: row.content.trim(),
    get time() { return formatCommentTime(row.created_at) },
    likes: row.like_count,
    liked: row.is_liked,
    answers: parentId ? getReplyTarget({ uid: String(row.reply_to_uid || ''), name: row.reply_to_nickname.trim() }, parent) : undefined,
    replyCount: row.reply_count,
  }
}

/** Replies come inside their comment or as rows of the list. In the result they always follow their comment. */
export const readTalk = (about: string, rows: readonly MarketCommentRecord[]) => rows.flatMap((row): TalkComment[] => {
  const comment = readComment(about, row)
  return [comment, ...(row.replies ?? []).map(reply => readComment(about, reply, comment))]
})

export interface Thread {
  comment: TalkComment
  replies: TalkComment[]
}

/** Two levels: a reply to a reply joins the same thread. A reply without a loaded comment is a thread of its own. */
export function toThreads(all: readonly TalkComment[]): Thread[] {
  const byId = new Map(all.filter(({ id }) => id).map(comment => [comment.id, comment]))
  function getTopComment(comment: TalkComment) {
    const visited = new Set([comment])
    let last = comment
    for (let parent = byId.get(last.parentId); parent; parent = byId.get(last.parentId)) {
      if (visited.has(parent)) return comment // the replies refer to each other in a circle
      visited.add(last = parent)
    }
    return last
  }

  const threads = new Map<TalkComment, Thread>()
  for (const comment of all) if (getTopComment(comment) === comment) threads.set(comment, { comment, replies: [] })
  for (const comment of all) {
    const parent = getTopComment(comment)
    if (parent !== comment) threads.get(parent)?.replies.push(comment)
  }
  return [...threads.values()].map(({ comment, replies }) => ({
    comment: { ...comment, replyCount: Math.max(comment.replyCount ?? 0, replies.length) },
    replies: replies.map(reply => ({ ...reply, replyCount: undefined })),
  }))
}
