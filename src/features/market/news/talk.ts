import type { MarketCommentRecord } from '@/api/news'
import type { ShownComment } from '@/domain/comments/comment'
import { formatSaid } from './times'

/** A comment or a reply. One that was just written may have no id yet; then it can't be liked or replied to. */
export interface Said extends ShownComment {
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
export function whomItAnswers({ uid, name }: Answered, above?: Answered) {
  if (uid && above?.uid) return uid === above.uid ? '' : name
  return name === above?.name ? '' : name
}

function readSaid(about: string, row: MarketCommentRecord, above?: Said): Said {
  const id = String(row.id || '')
  const parentId = above?.id ?? (Number(row.parent_id) === 0 ? '' : String(row.parent_id ?? ''))
  return {
    id,
    key: `${about} ${id || [row.uid, row.created_at, row.content].join(' ')}`,
    uid: String(row.uid || ''),
    parentId,
    name: row.nickname.trim() || '匿名用户',
    face: row.avatar,
    text: row.content.trim(),
    get time() { return formatSaid(row.created_at) },
    likes: row.like_count,
    liked: row.is_liked,
    answers: parentId ? whomItAnswers({ uid: String(row.reply_to_uid || ''), name: row.reply_to_nickname.trim() }, above) : undefined,
    replyCount: row.reply_count,
  }
}

/** Replies come inside their comment or as rows of the list. In the result they always follow their comment. */
export const readTalk = (about: string, rows: readonly MarketCommentRecord[]) => rows.flatMap((row): Said[] => {
  const said = readSaid(about, row)
  return [said, ...(row.replies ?? []).map(reply => readSaid(about, reply, said))]
})

export interface Thread {
  comment: Said
  replies: Said[]
}

/** Two levels: a reply to a reply joins the same thread. A reply without a loaded comment is a thread of its own. */
export function toThreads(all: readonly Said[]): Thread[] {
  const byId = new Map(all.filter(({ id }) => id).map(said => [said.id, said]))
  function top(said: Said) {
    const way = new Set([said])
    let last = said
    for (let above = byId.get(last.parentId); above; above = byId.get(last.parentId)) {
      if (way.has(above)) return said // the replies refer to each other in a circle
      way.add(last = above)
    }
    return last
  }

  const threads = new Map<Said, Thread>()
  for (const said of all) if (top(said) === said) threads.set(said, { comment: said, replies: [] })
  for (const said of all) {
    const above = top(said)
    if (above !== said) threads.get(above)?.replies.push(said)
  }
  return [...threads.values()].map(({ comment, replies }) => ({
    comment: { ...comment, replyCount: Math.max(comment.replyCount ?? 0, replies.length) },
    replies: replies.map(reply => ({ ...reply, replyCount: undefined })),
  }))
}
