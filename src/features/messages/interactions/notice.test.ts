import { expect, test } from 'vitest'
import type { InteractionNotice } from '@/api/notices'
import { describeInteraction, formatNoticeTime, getNoticeUrl } from './notice'

const notice = (fields: object) =>
  ({ comment_id: 0, uid: 7, product: { id: 5, uid: 7, community_id: 9, is_type: 1 }, ...fields }) as InteractionNotice

// `notice_type` 1: comment by the user, 2: received comment, 3: like, 4: favourite. `pk_type` 1: second-hand offer, 2:
// wish, 3: post. `is_creator` 1: the comment is on the user's own content. `is_type` 1: post with pictures, otherwise a
// video. In a listing's URL, `type=1` means that it is the user's own, and in a video's URL `user=1`. `tab=1`:
// recommended videos follow.
test.each([
  [
    { notice_type: 1, pk_type: 1, notice: '有货吗', reply: {} },
    '回复：有货吗',
    '/pages/trade/goodsdetail/index?id=5&type=1',
  ],
  [{ notice_type: 2, pk_type: 2, is_creator: 1 }, '评论了你的发布需求', '/pages/trade/buydetail/index?id=5&type=1'],
  [
    { notice_type: 2, pk_type: 2, comment_id: 3, product: { id: 5, uid: 8 } },
    '评论回复了你',
    '/pages/trade/buydetail/index?id=5&type=0&comment_id=3',
  ],
  [
    { notice_type: 3, pk_type: 1, product: { id: 5 } },
    '赞了你的发布商品',
    '/pages/trade/goodsdetail/index?id=5&type=1',
  ], // only the owner is told about a like of the listing itself
  [
    { notice_type: 3, pk_type: 1, comment_id: 3, product: { id: 5, uid: 8 } },
    '赞了你的评论',
    '/pages/trade/goodsdetail/index?id=5&type=0',
  ],
  // In the community, a like of a comment is described like one of the post.
  [{ notice_type: 3, pk_type: 3, comment_id: 3 }, '赞了你的社区作品', '/pages/plantGrass/plant_detail/index?id=9'],
  [{ notice_type: 4, pk_type: 2 }, '收藏了你的发布需求', '/pages/trade/buydetail/index?id=5&type=1'],
  [
    { notice_type: 2, pk_type: 3, is_creator: 1, product: { uid: 8, community_id: 9, is_type: 2 } },
    '评论了你的社区作品',
    '/pages/short_video/appSwiper/index?id=9&user=0&uid=8&tab=1',
  ],
])('describes %j as “%s” and opens %s', (fields, text, url) => {
  expect(describeInteraction(notice(fields))).toBe(text)
  expect(getNoticeUrl(notice(fields), 7)).toBe(url)
})

// The server's times are China's. The tests run in New York's time zone, 13 hours behind.
test.each([
  ['2024-03-09 22:07:30', '09:07:30'],
  ['2024-03-05 22:00:00', '03-05'],
  [undefined, ''],
])('formats the time %s as %s', (time, text) => {
  expect(formatNoticeTime(time, new Date(2024, 2, 9))).toBe(text)
})
