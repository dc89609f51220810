import { expect, test, vi } from 'vitest'
import type { BeansLogRecord } from '@/api/beans'
import { fetchBalance, stakeCall } from './predictionCalls'

/** The server's log of beans, before the stake and after it. */
const server = vi.hoisted(() => ({ log: [] as Partial<BeansLogRecord>[], nextLog: [] as Partial<BeansLogRecord>[] }))
vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/api/beans', () => ({
  getComputeBeansLogs: async () => ({ data: { list: server.log } }),
  getUserComputeBeans: async () => ({ data: {} }),
}))
// The stake may succeed, but its reply gets lost.
vi.mock('@/api/predictions', () => ({
  voteMarketPrediction: async () => {
    server.log = server.nextLog
    throw '请求失败'
  },
}))

const expense = { id: 2, tag: '参与预测', title: 'H100 能涨吗？', delta: -100, created_at: '2026-06-17 09:38:00' }

test.each([
  ['the same expense', {}, true],
  ['another amount', { delta: -10 }, false],
  ['another title', { title: 'H200 能涨吗？' }, 'unknown'], // the same amount, so it may be this stake
  ['the cost of a new prediction', { tag: '发起预测' }, false],
  ['an earlier expense', { id: 1 }, false],
])('looks up in the log whether a stake without a reply has succeeded: %s', async (_, difference, result) => {
  vi.useFakeTimers()
  server.log = [{ ...expense, id: 1 }]
  server.nextLog = [{ ...expense, ...difference }]
  const readError = (error: unknown) => ((Object(error) as { unknown?: boolean }).unknown ? 'unknown' : false)
  const outcome = stakeCall.run({ question: '1', title: expense.title, side: 'yes', beans: 100 }).catch(readError)
  await vi.runAllTimersAsync()
  expect(await outcome).toBe(result)
  stakeCall.markDone('1') // an unknown outcome would affect the next case
})

test('the balance of a user who never had beans is 0, not unknown', async () => {
  expect(await fetchBalance()).toEqual({ data: 0 })
})
