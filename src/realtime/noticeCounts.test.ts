import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getNoticeListCount, readSupplyQuoteNotice } from '@/api/notices'
import { setAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { noticeCountRefresher } from './noticeCounts'

vi.mock('@/api/notices', () => ({ getNoticeListCount: vi.fn(), readSupplyQuoteNotice: vi.fn() }))

/** Requests without a response yet. */
let waiting: ((data: unknown) => void)[]
const asked = () => vi.mocked(getNoticeListCount).mock.calls.length
const badge = () => useAppStore().badgeCount
const counts = () => ({ asked: asked(), badge: badge() })

const hold = () => new Promise<never>((resolve) => {
  waiting.push(data => resolve({ status: 200, data } as never))
})

async function answer(data: unknown) {
  waiting.shift()!(data)
  await vi.advanceTimersByTimeAsync(0)
}

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  setAppPrivacyConsent(true)
  useAppStore().UPDATE_LOGIN('token')
  waiting = []
  vi.mocked(getNoticeListCount).mockReset().mockImplementation(hold)
  vi.mocked(readSupplyQuoteNotice).mockReset().mockImplementation(hold)
})

afterEach(() => {
  noticeCountRefresher.stop()
  vi.runAllTimers()
  vi.useRealTimers()
})

test('asks at once and every two seconds, one call at a time', async () => {
  noticeCountRefresher.start()
  noticeCountRefresher.start()
  await vi.advanceTimersByTimeAsync(5000)
  expect(asked()).toBe(1)
  await answer({ socket_count: 3, interactive: { count: 2 }, supply_quote: { unread_count: 4, version: 1 } })
  expect(counts()).toEqual({ asked: 1, badge: 9 })
  await vi.advanceTimersByTimeAsync(1000)
  expect(asked()).toBe(2)
})

test('a failed or senseless answer changes nothing', async () => {
  useAppStore().UPDATE_UNREAD_COUNT({ socket_count: 5 })
  vi.mocked(getNoticeListCount).mockRejectedValueOnce('请求失败')
  noticeCountRefresher.start()
  await vi.advanceTimersByTimeAsync(2000)
  await answer('<html>')
  expect(counts()).toEqual({ asked: 2, badge: 5 })
})

test('rests without a login or consent, until it is started again', async () => {
  setAppPrivacyConsent(false)
  noticeCountRefresher.start()
  await vi.advanceTimersByTimeAsync(5000)
  expect(await noticeCountRefresher.refresh()).toBe(false)
  expect(asked()).toBe(0)
  setAppPrivacyConsent(true)
  await vi.advanceTimersByTimeAsync(5000)
  expect(asked()).toBe(0)
  noticeCountRefresher.start()
  expect(asked()).toBe(1)
})

test.each([
  ['refresh', 3],
  ['refreshFromRealtimeHint', 0],
  ['refreshAfterRead', 0],
  ['clearAndRefresh', 0],
] as const)('%s asks once more; what was under way shows %i', async (ask, shown) => {
  noticeCountRefresher.start()
  void noticeCountRefresher[ask]()
  await vi.advanceTimersByTimeAsync(900)
  expect(asked()).toBe(1)
  await answer({ socket_count: 3 })
  expect(counts()).toEqual({ asked: 2, badge: shown })
  await answer({ socket_count: 4 })
  expect(counts()).toEqual({ asked: 2, badge: 4 })
})

test('what was read here voids lists that were asked for before', () => {
  const before = noticeCountRefresher.getMutationGeneration()
  void noticeCountRefresher.refreshFromRealtimeHint()
  expect(noticeCountRefresher.getMutationGeneration()).toBe(before)
  void noticeCountRefresher.refreshAfterRead()
  expect(noticeCountRefresher.getMutationGeneration()).toBe(before + 1)
})

test('in a storm of frames the badge keeps up, and the server isn’t flooded', async () => {
  vi.mocked(getNoticeListCount).mockImplementation(async () => {
    const socket_count = asked()
    await new Promise(resolve => setTimeout(resolve, 300))
    return { status: 200, data: { socket_count } }
  })
  noticeCountRefresher.start()
  const seen = new Set<number>()
  for (let ms = 0; ms < 3000; ms += 1) {
    void noticeCountRefresher.refreshFromRealtimeHint()
    await vi.advanceTimersByTimeAsync(1)
    seen.add(badge())
  }
  expect(seen.size).toBeGreaterThan(4)
  const last = asked()
  expect(last).toBeLessThan(12)
  await vi.advanceTimersByTimeAsync(1000)
  expect(badge()).toBeGreaterThan(last)
})

test('under steady frames, the counts of a slow server still arrive', async () => {
  vi.mocked(getNoticeListCount).mockImplementation(async () => {
    const socket_count = asked()
    await new Promise(resolve => setTimeout(resolve, 1000))
    return { status: 200, data: { socket_count } }
  })
  noticeCountRefresher.start()
  for (let passed = 0; passed < 5000; passed += 50) {
    void noticeCountRefresher.refreshFromRealtimeHint()
    await vi.advanceTimersByTimeAsync(50)
  }
  expect(badge()).toBeGreaterThan(0)
})

test('a message that is read at once costs one call, and the last of a stream counts within a second', async () => {
  let unread = 0
  vi.mocked(getNoticeListCount).mockImplementation(async () => ({ status: 200, data: { socket_count: unread } }) as never)
  noticeCountRefresher.start()
  await vi.advanceTimersByTimeAsync(1000)
  for (let second = 0; second < 10; second++) {
    unread += 1
    void noticeCountRefresher.refreshFromRealtimeHint()
    await vi.advanceTimersByTimeAsync(30)
    void noticeCountRefresher.refreshAfterRead()
    await vi.advanceTimersByTimeAsync(970)
  }
  expect(counts()).toEqual({ asked: 11, badge: 10 })
})

test('who reads something and leaves the app at once finds the right number on its icon', async () => {
  noticeCountRefresher.start()
  await answer({ socket_count: 3 })
  void noticeCountRefresher.refreshAfterRead()
  noticeCountRefresher.stop()
  await vi.advanceTimersByTimeAsync(1000)
  expect(asked()).toBe(2)
  await answer({ socket_count: 0 })
  expect(badge()).toBe(0)
  await vi.advanceTimersByTimeAsync(5000)
  expect(asked()).toBe(2)

  void noticeCountRefresher.refreshAfterRead()
  useAppStore().LOGOUT()
  await vi.advanceTimersByTimeAsync(5000)
  expect(asked()).toBe(2)
})

test('never shows the former person’s numbers', async () => {
  const store = useAppStore()
  noticeCountRefresher.start()
  store.SETUID(8)
  await answer({ socket_count: 3 })
  expect(counts()).toEqual({ asked: 2, badge: 0 })

  noticeCountRefresher.stop()
  store.LOGOUT()
  store.LOGIN({ token: 'other' })
  noticeCountRefresher.start()
  await answer({ socket_count: 3 })
  expect(counts()).toEqual({ asked: 3, badge: 0 })
  await answer({ socket_count: 6 })
  expect(badge()).toBe(6)
})

test('marks the last interaction for the messages tab, in a copy', async () => {
  const data = { interactive: { count: 1, last_msg: { create_time: '2024-05-01 08:05:00' } } }
  noticeCountRefresher.start()
  await answer(data)
  expect(useAppStore().noticeCountData).toEqual({ interactive: { count: 1, last_msg: { create_time: '2024-05-01 08:05:00', list: [1] } } })
  expect(data.interactive.last_msg).not.toHaveProperty('list')
})

test('received quotes are marked as read once per login', async () => {
  const store = useAppStore()
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT({ unread_count: 4, version: 1 })
  const first = noticeCountRefresher.markSupplyQuoteRead()
  expect(noticeCountRefresher.markSupplyQuoteRead()).toBe(first)
  await answer({ snapshot: { unread_count: 0, version: 2 } })
  expect(await first).toBe(true)
  expect(badge()).toBe(0)

  for (const version of ['', -1, undefined]) {
    const read = noticeCountRefresher.markSupplyQuoteRead()
    await answer({ snapshot: { unread_count: 9, version } })
    expect(await read).toBe(false)
    expect(badge()).toBe(0)
  }

  const late = noticeCountRefresher.markSupplyQuoteRead()
  store.LOGOUT()
  await answer({ snapshot: { unread_count: 9, version: 9 } })
  expect(await late).toBe(false)
  expect(badge()).toBe(0)
  expect(await noticeCountRefresher.markSupplyQuoteRead()).toBe(false)
})
