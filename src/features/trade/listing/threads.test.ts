import { expect, test } from 'vitest'
import type { TradeComment } from '@/api/trade'
import { addAnswers, newThread, nextStep, toShown } from './threads'

const comment = (id: number, more: Partial<TradeComment> = {}): TradeComment =>
  ({ id, uid: id, user: { uid: id, nickname: `用户${id}`, avatar: '' }, content: '还有吗', time_ago: '刚刚', has_liked: 0, like_count: 0, ...more })
const answers = (from: number, count: number) => Array.from({ length: count }, (_, place) => comment(from + place))

test('a thread opens page by page, closes, and opens again with what it has', () => {
  const thread = newThread(comment(1, { child_count: 12 }))
  expect(nextStep(thread)).toEqual({ act: 'load', words: '展开12条回复' })
  addAnswers(thread, answers(10, 10))
  expect(nextStep(thread)).toEqual({ act: 'load', words: '展开2条回复' })
  addAnswers(thread, answers(19, 3)) // one reply is a duplicate
  expect(thread.answers).toHaveLength(12)
  expect(nextStep(thread)).toEqual({ act: 'close', words: '收起' })
  thread.open = false
  expect(nextStep(thread)).toEqual({ act: 'open', words: '展开12条回复' })
  expect(nextStep(newThread(comment(2, { child_count: 0 })))).toBeUndefined()
})

test('answers that were deleted meanwhile keep no thread open for ever', () => {
  const thread = newThread(comment(1, { child_count: 5 }))
  addAnswers(thread, answers(10, 4))
  expect(nextStep(thread)?.words).toBe('收起')
})

test('the owner and the viewer are named wherever they speak or are spoken to', () => {
  const roles = { owner: 14, ownerWord: '卖家', me: '7' }
  expect(toShown(comment(14, { reply: { uid: 7, nickname: '何以川' } }), roles)).toMatchObject({ marks: ['卖家'], answers: '何以川（我）', own: false })
  expect(toShown(comment(7), roles)).toMatchObject({ marks: ['我'], own: true })
})
