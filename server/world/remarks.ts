/** A comment on an article or category. */
export interface Remark {
  id: number
  /** Such as `news 1` or `gpu`. */
  about: string
  /** The comment that a reply belongs to. 0: top-level comment. */
  parent: number
  uid: number
  /** The user that a reply answers, if it isn't the comment's author. */
  to?: number
  content: string
  created_at: number
  /** Likes besides those in `likedBy`. */
  others: number
  likedBy: Set<number>
}
