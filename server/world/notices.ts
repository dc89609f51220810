/** Somebody liked, kept or commented on what the person had published, or the person commented somewhere. */
export interface Notice {
  id: number
  /** Whose notice it is. */
  uid: number
  /** 1: a comment that the person wrote, 2: one that came in, 3: a like, 4: a favourite. */
  notice_type: 1 | 2 | 3 | 4
  /** About 1: goods on offer, 2: a purchase request, 3: a post. */
  pk_type: 1 | 2 | 3
  /** 0 when it is about the thing itself and not about a comment. */
  comment_id: number
  is_creator: 0 | 1
  notice: string
  is_like: 0 | 1
  /** The other person. */
  reply_uid: number
  product: { id: number, uid: number, community_id: number, is_type: 0 | 1, main_img: string }
  is_read: 0 | 1
  created_at: number
}

/** What somebody has quoted on. */
export type QuoteSource =
  | { source_type: 'v2', group_id: number, card_id: number, entry_id: number }
  | { source_type: 'legacy', group_id?: number, post_id: number }

/** The received quotes that a person hasn't looked at, and where the last one came in. */
export type QuoteNotice = QuoteSource & {
  unread_count: number
  /** Rises with every change, so that nobody takes an old count for the newer one. */
  version: number
}
