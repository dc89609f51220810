import type { TradeComment } from '@/api/trade'
import type { ShownComment } from '@/domain/comments/comment'

export const ANSWERS_A_PAGE = 10

/** A comment with its loaded replies. They stay while it is folded. */
export interface Thread {
  comment: TradeComment
  answers: TradeComment[]
  open: boolean
  /** All replies are loaded. */
  complete: boolean
}

export const newThread = (comment: TradeComment): Thread => ({ comment, answers: [], open: false, complete: !comment.child_count })

/** Text and action of the link below a comment: 展开3条回复 or 收起. Undefined without replies. */
export function nextStep({ comment: { child_count = 0 }, answers, open, complete }: Thread) {
  if (!child_count) return undefined
  if (open && complete) return { act: 'close', words: '收起' } as const
  const left = open ? Math.max(1, child_count - answers.length) : child_count
  return { act: open || !answers.length ? 'load' : 'open', words: `展开${left}条回复` } as const
}

export function addAnswers(thread: Thread, page: readonly TradeComment[]) {
  const known = new Set(thread.answers.map(({ id }) => id))
  thread.answers.push(...page.filter(({ id }) => !known.has(id)))
  thread.open = true
  thread.complete = page.length < ANSWERS_A_PAGE || thread.answers.length >= (thread.comment.child_count ?? 0)
}

/** Users who are marked in the comments: the listing's owner and the viewer. */
interface Roles {
  owner: unknown
  ownerWord: string
  me: unknown
}

const marksOf = (uid: number, { owner, ownerWord, me }: Roles) => [
  ...String(uid) === String(owner) ? [ownerWord] : [],
  ...String(uid) === String(me) ? ['我'] : [],
]

export function toShown(comment: TradeComment, roles: Roles): ShownComment {
  const { id, uid, user, reply, content, time_ago, like_count, has_liked } = comment
  const answered = reply && marksOf(reply.uid, roles)
  return {
    id,
    name: user.nickname,
    face: user.avatar,
    marks: marksOf(uid, roles),
    text: content,
    time: time_ago,
    likes: like_count,
    hidesZero: true,
    liked: has_liked === 1,
    answers: reply && reply.nickname + (answered!.length ? `（${answered!.join('、')}）` : ''),
    own: String(uid) === String(roles.me),
  }
}
