import { expect, test, vi } from 'vitest'
import type { BeansLogRecord } from '@/api/beans'
import { staking } from './spending'

const sent = vi.hoisted(() => ({ log: [] as Partial<BeansLogRecord>[] }))
vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/api/beans', () => ({ getComputeBeansLogs: async () => ({ data: { list: sent.log } }) }))
vi.mock('@/api/predictions', () => ({ voteMarketPrediction: () => Promise.reject('请求失败') }))

const vote = { tag: '参与预测', title: 'H100 能涨吗？', delta: -100, created_at: '2026-06-17 09:38:00' }

test.each([
  ['it', {}, true],
  ['another sum', { delta: -10 }, false],
  ['another question', { title: 'H200 能涨吗？' }, false],
  ['a question of one\'s own', { tag: '发起预测' }, false],
  ['an earlier one', { created_at: '2026-01-01 09:38:00' }, false],
])('a stake whose answer was lost is known by the balance\'s account: %s', async (_, change, isIt) => {
  vi.useFakeTimers({ now: new Date('2026-06-17T09:00:00+08:00') })
  sent.log = [{ ...vote, ...change }]
  const end = staking.run({ question: '1', title: vote.title, side: 'yes', beans: 100 }).catch(() => false)
  await vi.runAllTimersAsync()
  expect(await end).toBe(isIt)
  staking.settle('1')
})
