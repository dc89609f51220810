import { expect, test } from 'vitest'
import type { InteractionNotice } from '@/api/notices'
import { describeInteraction, formatNoticeTime, getNoticeUrl } from './notice'

const OWN_ID = 7
const OTHER_ID = 8
const notice = (fields: object) =>
  ({
    comment_id: 0,
    uid: OWN_ID,
    product: { id: 5, uid: OWN_ID, community_id: 9, is_type: 1 },
    ...fields,
  }) as InteractionNotice

const [OWN_COMMENT, RECEIVED_COMMENT, LIKE, FAVOURITE] = [1, 2, 3, 4] // `notice_type`
const [OFFER, WISH, POST] = [1, 2, 3] // `pk_type`

// In a listing's URL, `type=1` opens the owner's view. In a video's URL, `user=1` means that it is the user's own.
test.each([
  [
    'an own comment',
    { notice_type: OWN_COMMENT, pk_type: OFFER, notice: '有货吗', reply: {} },
    '回复：有货吗',
    '/pages/trade/goodsdetail/index?id=5&type=1',
  ],
  [
    "a comment on the user's wish",
    { notice_type: RECEIVED_COMMENT, pk_type: WISH, is_creator: 1 },
    '评论了你的发布需求',
    '/pages/trade/buydetail/index?id=5&type=1',
  ],
  [
    "a reply to the user's comment",
    { notice_type: RECEIVED_COMMENT, pk_type: WISH, comment_id: 3, product: { id: 5, uid: OTHER_ID } },
    '评论回复了你',
    '/pages/trade/buydetail/index?id=5&type=0&comment_id=3',
  ],
  [
    'a like of an offer without an owner, because only the owner is told about it',
    { notice_type: LIKE, pk_type: OFFER, product: { id: 5 } },
    '赞了你的发布商品',
    '/pages/trade/goodsdetail/index?id=5&type=1',
  ],
  [
    "a like of the user's comment",
    { notice_type: LIKE, pk_type: OFFER, comment_id: 3, product: { id: 5, uid: OTHER_ID } },
    '赞了你的评论',
    '/pages/trade/goodsdetail/index?id=5&type=0',
  ],
  [
    'a like of a comment in the community, like one of the post',
    { notice_type: LIKE, pk_type: POST, comment_id: 3 },
    '赞了你的社区作品',
    '/pages/plantGrass/plant_detail/index?id=9',
  ],
  [
    'a favourite',
    { notice_type: FAVOURITE, pk_type: WISH },
    '收藏了你的发布需求',
    '/pages/trade/buydetail/index?id=5&type=1',
  ],
  [
    'a comment on a video',
    {
      notice_type: RECEIVED_COMMENT,
      pk_type: POST,
      is_creator: 1,
      product: { uid: OTHER_ID, community_id: 9, is_type: 2 },
    },
    '评论了你的社区作品',
    '/pages/short_video/appSwiper/index?id=9&user=0&uid=8&tab=1',
  ],
])('describes and opens %s', (_, fields, text, url) => {
  expect(describeInteraction(notice(fields))).toBe(text)
  expect(getNoticeUrl(notice(fields), OWN_ID)).toBe(url)
})

// The server's times are China's. The tests run in New York's time zone, 13 hours behind.
test.each([
  ['2024-03-09 22:07:30', '09:07:30'],
  ['2024-03-05 22:00:00', '03-05'],
  [undefined, ''],
])('formats the time %s as %s', (time, text) => {
  expect(formatNoticeTime(time, new Date(2024, 2, 9))).toBe(text)
})
