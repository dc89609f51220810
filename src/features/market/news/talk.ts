import type { ShownComment } from '@/domain/comments/comment'
import { firstNonEmptyText, firstSet, firstTruthy, isRecord, valuesOf } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'
import { readLiked } from './article'
import { formatSaid } from './times'

/** A comment or a reply. Without an id the server hasn't told it yet: it can neither be liked nor answered. */
export interface Said extends ShownComment {
  id: string
  /** Tells it from all others, wherever they stand. */
  key: string
  uid: string
  /** What it stands below; missing for a comment. */
  parentId: string
}

interface Answered {
  uid: string
  name: string
}

/** Whom a reply answers, when that isn't who wrote the comment above. */
export function whomItAnswers({ uid, name }: Answered, above?: Answered) {
  if (uid && above?.uid) return uid === above.uid ? '' : name
  return name === above?.name ? '' : name
}

function readSaid(about: string, row: unknown, above?: Said): Said {
  const text = (...names: string[]) => firstNonEmptyText(...valuesOf(row, ...names))
  const parentId = above?.id ?? String(firstSet(isRecord(row) ? row.ParentID as string : '', ...valuesOf(row, 'parent_id')) ?? '')
  const id = String(firstSet(...valuesOf(row, 'id')) ?? '')
  return {
    id,
    key: `${about} ${id}`,
    uid: String(firstSet(...valuesOf(row, 'uid', 'user_id')) ?? ''),
    parentId: Number(parentId) === 0 ? '' : parentId,
    name: text('nickname') || '匿名用户',
    face: text('avatar'),
    text: text('content'),
    get time() { return formatSaid(firstTruthy(row, 'created_at')) },
    likes: readNumber(firstSet(...valuesOf(row, 'like_count'))),
    liked: readLiked(row),
    answers: Number(parentId) === 0 ? undefined : whomItAnswers({
      uid: String(firstSet(...valuesOf(row, 'reply_to_uid', 'reply_uid')) ?? ''),
      name: text('reply_to_nickname', 'reply_nickname'),
    }, above),
    replyCount: readNumber(firstSet(...valuesOf(row, 'reply_count'))),
  }
}

/** Replies come inside their comment, or in the list itself; either way they stand behind it afterwards. */
export const readTalk = (about: string, rows: unknown): Said[] => (Array.isArray(rows) ? rows : []).filter(isRecord).flatMap((row) => {
  const said = readSaid(about, row)
  return [said, ...(Array.isArray(row.replies) ? row.replies : []).map(reply => readSaid(about, reply, said))]
})

export interface Thread {
  comment: Said
  replies: Said[]
}

/** Two levels: an answer to a reply stands beside it. What has lost its comment, or came sooner, stands alone. */
export function toThreads(all: readonly Said[]): Thread[] {
  const byId = new Map(all.filter(({ id }) => id).map(said => [said.id, said]))
  function top(said: Said) {
    const way = new Set([said])
    let last = said
    for (let above = byId.get(last.parentId); above; above = byId.get(last.parentId)) {
      if (way.has(above)) return said // a ring has no head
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
