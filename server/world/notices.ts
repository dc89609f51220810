export const noticeTypes = { ownComment: 1, receivedComment: 2, like: 3, favorite: 4 } as const

/** An interaction with the user's content, or a comment by the user. */
export interface Notice {
  id: number
  /** The user who gets the notice. */
  uid: number
  notice_type: (typeof noticeTypes)[keyof typeof noticeTypes]
  /** 1: second-hand offer, 2: wish, 3: post. */
  pk_type: 1 | 2 | 3
  /** 0: the notice is about the content itself, not about a comment. */
  comment_id: number
  /** 1: a comment on the user's own content. 0: any other notice, such as a reply to the user's comment, or a like. */
  is_creator: 0 | 1
  /** Text of the comment. */
  notice: string
  /** 1: the user likes the comment. */
  is_like: 0 | 1
  /** The other user. */
  reply_uid: number
  /**
   * The content, also if it is a post. `uid` is its author. `community_id` is 0 unless it is a post. `is_type` 1: a
   * post with pictures, 0: a video.
   */
  product: { id: number; uid: number; community_id: number; is_type: 0 | 1; main_img: string }
  is_read: 0 | 1
  created_at: number
}

/** The card that got a quote (报价). `legacy`: a card of an earlier version. */
export type QuoteSource =
  | { source_type: 'v2'; group_id: number; card_id: number; entry_id: number }
  | { source_type: 'legacy'; group_id?: number; post_id: number }

/** Number of unread quotes, and the card with the latest one. */
export type QuoteNotice = QuoteSource & {
  unread_count: number
  /** Increases with every change, so that apps can ignore outdated counts. */
  version: number
}
