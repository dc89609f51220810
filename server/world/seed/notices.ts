import { noticeTypes } from '../notices'
import type { Notice, QuoteNotice } from '../notices'

const { ownComment, receivedComment, like, favorite } = noticeTypes

/**
 * Notices for 何以川, whose `uid` is 7. `pk_type` 1: second-hand offer, 2: wish, 3: post. `is_creator` 1: a comment on
 * his own content. `reply_uid`: the other user.
 */
export function seedNotices(now: number): Notice[] {
  const listing = (id: number, uid: number, picture: string) => ({
    id,
    uid,
    community_id: 0,
    is_type: 0 as const,
    main_img: `/art/${picture}.svg`,
  })
  const goods = listing(101, 7, 'goods-ram')
  const wish = listing(203, 7, 'goods-server-gpu')
  const otherListing = listing(103, 14, 'goods-gpu2')
  const post = { id: 0, uid: 7, community_id: 15, is_type: 1 as const, main_img: '/art/photo-office.svg' }
  const seeds: [
    notice: Pick<Notice, 'notice_type' | 'pk_type' | 'notice' | 'reply_uid' | 'product'> & Partial<Notice>,
    minutesAgo: number,
  ][] = [
    [{ notice_type: like, pk_type: 1, notice: '', reply_uid: 15, product: goods }, 9000],
    [{ notice_type: ownComment, pk_type: 1, notice: '这张卡过保了吗？', reply_uid: 14, product: otherListing }, 4600],
    [
      {
        notice_type: receivedComment,
        pk_type: 3,
        notice: '同批次怎么认？看序列号，还是看标签上的生产周期',
        reply_uid: 16,
        product: post,
        comment_id: 0, // the seed posts don't have this comment
      },
      3900,
    ],
    [{ notice_type: favorite, pk_type: 1, notice: '', reply_uid: 13, product: goods }, 3100],
    [{ notice_type: receivedComment, pk_type: 2, notice: '两台 H800 可以吗？价格差不多', reply_uid: 9, product: wish }, 1500],
    [
      {
        notice_type: receivedComment,
        pk_type: 1,
        notice: '可以当面验，四张一起带走',
        reply_uid: 12,
        product: otherListing,
        is_creator: 0,
        is_like: 1,
      },
      130,
    ],
    [{ notice_type: like, pk_type: 3, notice: '', reply_uid: 13, product: post }, 49],
    [{ notice_type: receivedComment, pk_type: 1, notice: '这批 64G 内存还有吗？', reply_uid: 10, product: goods }, 34],
  ]
  return seeds.map(([notice, minutesAgo], index) => ({
    id: index + 1,
    uid: 7,
    // The ids of the comments in `trade.ts`.
    comment_id: notice.notice_type === ownComment || notice.notice_type === receivedComment ? 900 + index : 0,
    is_creator: notice.notice_type === receivedComment ? 1 : 0,
    is_like: 0,
    is_read: index === seeds.length - 1 ? 0 : 1, // only the newest one is unread
    created_at: now - minutesAgo * 60,
    ...notice,
  }))
}

/** The version starts with the current time, so that it is higher than one that an app has stored before a restart. */
export const seedQuoteNotices = (now: number) =>
  new Map<number, QuoteNotice>([[7, { unread_count: 3, version: now, source_type: 'v2', group_id: 8, card_id: 1, entry_id: 1 }]])
