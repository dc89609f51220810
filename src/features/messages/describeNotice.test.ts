import { expect, test } from 'vitest'
import type { InteractionNotice } from '@/api/notices'
import type { FollowRelationRow } from '@/api/profile'
import { describeFollower, describeNotice } from './describeNotice'

const user = { nickname: '顾南' }

// `notice_type` 2: a comment, 3: a like, 4: a favourite. `pk_type` 1: on a listing, 2: on a wish, 3: on a community
// post. `reply`: the user who did it.
test.each([
  [{ notice_type: 2, notice: '还有吗？', reply: user }, '顾南评论了你：还有吗？'],
  [{ notice_type: 3, pk_type: 2, comment_id: 0, reply: user }, '顾南赞了你的发布需求'],
  [{ notice_type: 3, pk_type: 1, comment_id: 5, reply: user }, '顾南赞了你的评论'],
  // In the community, a liked comment is described like a liked post.
  [{ notice_type: 3, pk_type: 3, comment_id: 5, reply: user }, '顾南赞了你的社区作品'],
  [{ notice_type: 4, pk_type: 1, reply: {} }, '收藏了你的发布商品'],
  [{ notice_type: 2, notice: '还有吗？' }, ''], // a notice without `reply` isn't described
])('describes the notice %j as %s', (notice, text) => {
  expect(describeNotice(notice as InteractionNotice)).toBe(text)
})

test.each([
  [{ follower: { nickname: '沈亦辰' } }, '沈亦辰关注了你'],
  [{ follower: {} }, '关注了你'],
  [undefined, '暂无消息'],
])('describes the follower %j as %s', (follow, text) => {
  expect(describeFollower(follow as FollowRelationRow | undefined)).toBe(text)
})
