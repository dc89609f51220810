import { expect, test } from 'vitest'
import type { TradeComment } from '@/api/trade'
import type { ShownComment } from '@/domain/comments/comment'
import { addReplies, createThread, getRepliesToggle, toShownComment } from './threads'

const comment = (id: number, more: Partial<TradeComment> = {}): TradeComment => ({
  id,
  uid: id,
  user: { uid: id, nickname: `用户${id}`, avatar: '' },
  content: '还有吗',
  time_ago: '刚刚',
  has_liked: 0,
  like_count: 0,
  ...more,
})
const replies = (firstId: number, count: number) =>
  Array.from({ length: count }, (_, index) => comment(firstId + index))

test('a thread loads its replies page by page, collapses, and expands again without a request', () => {
  const thread = createThread(comment(1, { child_count: 12 }))
  expect(getRepliesToggle(thread)).toEqual({ action: 'load', text: '展开12条回复' })
  addReplies(thread, replies(10, 10))
  expect(getRepliesToggle(thread)).toEqual({ action: 'load', text: '展开2条回复' })
  addReplies(thread, replies(19, 3)) // one reply is a duplicate
  expect(thread.replies).toHaveLength(12)
  expect(getRepliesToggle(thread)).toEqual({ action: 'collapse', text: '收起' })
  thread.isExpanded = false
  expect(getRepliesToggle(thread)).toEqual({ action: 'expand', text: '展开12条回复' })
  expect(getRepliesToggle(createThread(comment(2, { child_count: 0 })))).toBeUndefined() // no button without replies
})

test('a thread is complete although some of the counted replies were deleted', () => {
  const thread = createThread(comment(1, { child_count: 5 }))
  addReplies(thread, replies(10, 4)) // less than a full page, so no others follow
  expect(getRepliesToggle(thread)?.text).toBe('收起')
})

test('marks the owner and the viewer, as authors and where they are replied to', () => {
  const roles = { ownerId: 14, ownerLabel: '卖家', viewerId: '7' }
  expect(toShownComment(comment(14, { reply: { uid: 7, nickname: '何以川' } }), roles)).toMatchObject<
    Partial<ShownComment>
  >({ badges: ['卖家'], replyToName: '何以川（我）', isOwn: false })
  expect(toShownComment(comment(7), roles)).toMatchObject<Partial<ShownComment>>({ badges: ['我'], isOwn: true })
})
