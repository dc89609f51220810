/** What somebody says about an article or a category. */
export interface Remark {
  id: number
  /** `news 1`, `gpu`. */
  about: string
  /** The comment that it stands below; 0 for none. */
  parent: number
  uid: number
  /** Whom a reply answers, when that isn't the one above. */
  to?: number
  content: string
  created_at: number
  /** How many like it, besides those who did so here. */
  others: number
  likedBy: Set<number>
}
