import { expect, test, vi } from 'vitest'
import type { BeansLogRecord } from '@/api/beans'
import { stakeCall } from './predictionCalls'

const sent = vi.hoisted(() => ({ log: [] as Partial<BeansLogRecord>[], next: [] as Partial<BeansLogRecord>[] }))
vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/api/beans', () => ({ getComputeBeansLogs: async () => ({ data: { list: sent.log } }) }))
vi.mock('@/api/predictions', () => ({ voteMarketPrediction: async () => { sent.log = sent.next; throw '请求失败' } }))

const vote = { id: 2, tag: '参与预测', title: 'H100 能涨吗？', delta: -100, created_at: '2026-06-17 09:38:00' }

test.each([
  ['it', {}, true],
  ['another sum', { delta: -10 }, false],
  ['perhaps another question', { title: 'H200 能涨吗？' }, 'unknown'],
  ['a question of one\'s own', { tag: '发起预测' }, false],
  ['an earlier one', { id: 1 }, false],
])('a stake whose answer was lost is known by the balance\'s account: %s', async (_, change, isIt) => {
  vi.useFakeTimers()
  sent.log = [{ ...vote, id: 1 }]
  sent.next = [{ ...vote, ...change }]
  const end = stakeCall.run({ question: '1', title: vote.title, side: 'yes', beans: 100 }).catch((error: unknown) => (Object(error) as { unknown?: boolean }).unknown ? 'unknown' : false)
  await vi.runAllTimersAsync()
  expect(await end).toBe(isIt)
  stakeCall.markDone('1')
})
