import type { Likes } from './community'

/** A comment on an article or category. */
export interface MarketComment extends Likes {
  id: number
  /** Such as `news 1` or `gpu`. */
  subject: string
  /** The comment that a reply belongs to. 0: top-level comment. */
  parentId: number
  uid: number
  /** The user that a reply answers, if it isn't the comment's author. */
  replyToUid?: number
  content: string
  created_at: number
}
