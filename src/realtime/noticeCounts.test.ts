import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getNoticeListCount, readSupplyQuoteNotice } from '@/api/notices'
import { setAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { noticeCountRefresher } from './noticeCounts'

vi.mock('@/api/notices', () => ({ getNoticeListCount: vi.fn(), readSupplyQuoteNotice: vi.fn() }))

/** Each function replies to a request that is still waiting. */
let pendingReplies: ((data: unknown) => void)[]
const getRequestCount = () => vi.mocked(getNoticeListCount).mock.calls.length
const getBadge = () => useAppStore().badgeCount
const getCounts = () => ({ requests: getRequestCount(), badge: getBadge() })

/** Replaces a request. It waits until the test calls `reply`. */
const waitForReply = () =>
  new Promise<never>(resolve => {
    pendingReplies.push(data => resolve({ status: 200, data } as never))
  })

async function reply(data: unknown) {
  pendingReplies.shift()!(data)
  await vi.advanceTimersByTimeAsync(0)
}

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  setAppPrivacyConsent(true)
  useAppStore().UPDATE_LOGIN('token')
  pendingReplies = []
  vi.mocked(getNoticeListCount).mockReset().mockImplementation(waitForReply)
  vi.mocked(readSupplyQuoteNotice).mockReset().mockImplementation(waitForReply)
})

afterEach(() => {
  noticeCountRefresher.stop()
  vi.runAllTimers()
  vi.useRealTimers()
})

test('requests the counts at once and every two seconds, one request at a time', async () => {
  noticeCountRefresher.start()
  noticeCountRefresher.start()
  await vi.advanceTimersByTimeAsync(5000)
  expect(getRequestCount()).toBe(1)
  await reply({ socket_count: 3, interactive: { count: 2 }, supply_quote: { unread_count: 4, version: 1 } })
  expect(getCounts()).toEqual({ requests: 1, badge: 9 })
  await vi.advanceTimersByTimeAsync(1000)
  expect(getRequestCount()).toBe(2)
})

test('a failed or invalid reply changes nothing', async () => {
  useAppStore().UPDATE_UNREAD_COUNT({ socket_count: 5 })
  vi.mocked(getNoticeListCount).mockRejectedValueOnce('请求失败')
  noticeCountRefresher.start()
  await vi.advanceTimersByTimeAsync(2000)
  await reply('<html>')
  expect(getCounts()).toEqual({ requests: 2, badge: 5 })
})

test('sends nothing without consent, and afterwards has to be started again', async () => {
  setAppPrivacyConsent(false)
  noticeCountRefresher.start()
  await vi.advanceTimersByTimeAsync(5000)
  expect(await noticeCountRefresher.refresh()).toBe(false)
  expect(getRequestCount()).toBe(0)
  setAppPrivacyConsent(true)
  await vi.advanceTimersByTimeAsync(5000)
  expect(getRequestCount()).toBe(0)
  noticeCountRefresher.start()
  expect(getRequestCount()).toBe(1)
})

// Only `refresh` still uses the reply to the running request.
test.each([
  ['refresh', 3],
  ['refreshFromRealtimeHint', 0],
  ['refreshAfterRead', 0],
  ['clearAndRefresh', 0],
] as const)('%s sends another request; after the reply to the running one, the badge is %i', async (method, badge) => {
  noticeCountRefresher.start()
  void noticeCountRefresher[method]()
  await vi.advanceTimersByTimeAsync(900)
  expect(getRequestCount()).toBe(1)
  await reply({ socket_count: 3 })
  expect(getCounts()).toEqual({ requests: 2, badge })
  await reply({ socket_count: 4 })
  expect(getCounts()).toEqual({ requests: 2, badge: 4 })
})

test('`getMutationGeneration` increases only when the user has read something', () => {
  const before = noticeCountRefresher.getMutationGeneration()
  void noticeCountRefresher.refreshFromRealtimeHint()
  expect(noticeCountRefresher.getMutationGeneration()).toBe(before)
  void noticeCountRefresher.refreshAfterRead()
  expect(noticeCountRefresher.getMutationGeneration()).toBe(before + 1)
})

test('with a frame every millisecond, the badge is updated, but few requests are sent', async () => {
  vi.mocked(getNoticeListCount).mockImplementation(async () => {
    const socket_count = getRequestCount() // so the badge tells which request has set it
    await new Promise(resolve => setTimeout(resolve, 300))
    return { status: 200, data: { socket_count } }
  })
  noticeCountRefresher.start()
  const shownBadges = new Set<number>()
  for (let ms = 0; ms < 3000; ms += 1) {
    void noticeCountRefresher.refreshFromRealtimeHint()
    await vi.advanceTimersByTimeAsync(1)
    shownBadges.add(getBadge())
  }
  expect(shownBadges.size).toBeGreaterThan(4)
  const requestCount = getRequestCount()
  expect(requestCount).toBeLessThan(12)
  await vi.advanceTimersByTimeAsync(1000)
  expect(getBadge()).toBeGreaterThan(requestCount) // set by a request after the last frame
})

test('with steady frames, the replies of a slow server are still used', async () => {
  vi.mocked(getNoticeListCount).mockImplementation(async () => {
    const socket_count = getRequestCount()
    await new Promise(resolve => setTimeout(resolve, 1000))
    return { status: 200, data: { socket_count } }
  })
  noticeCountRefresher.start()
  for (let passed = 0; passed < 5000; passed += 50) {
    void noticeCountRefresher.refreshFromRealtimeHint()
    await vi.advanceTimersByTimeAsync(50)
  }
  expect(getBadge()).toBeGreaterThan(0)
})

test('a message that is read at once causes one request', async () => {
  let latestCount = 0 // changes with each message, so the badge tells whether the latest reply was used
  vi.mocked(getNoticeListCount).mockImplementation(
    async () => ({ status: 200, data: { socket_count: latestCount } }) as never,
  )
  noticeCountRefresher.start()
  await vi.advanceTimersByTimeAsync(1000)
  for (let second = 0; second < 10; second++) {
    latestCount += 1
    void noticeCountRefresher.refreshFromRealtimeHint()
    await vi.advanceTimersByTimeAsync(30)
    void noticeCountRefresher.refreshAfterRead()
    await vi.advanceTimersByTimeAsync(970)
  }
  expect(getCounts()).toEqual({ requests: 11, badge: 10 }) // one request at the start, and one for each message
})

test('the badge is updated even if the user leaves the app right after reading something, but not after a logout', async () => {
  noticeCountRefresher.start()
  await reply({ socket_count: 3 })
  void noticeCountRefresher.refreshAfterRead()
  noticeCountRefresher.stop()
  await vi.advanceTimersByTimeAsync(1000)
  expect(getRequestCount()).toBe(2)
  await reply({ socket_count: 0 })
  expect(getBadge()).toBe(0)
  await vi.advanceTimersByTimeAsync(5000)
  expect(getRequestCount()).toBe(2)

  void noticeCountRefresher.refreshAfterRead()
  useAppStore().LOGOUT()
  await vi.advanceTimersByTimeAsync(5000)
  expect(getRequestCount()).toBe(2)
})

test('never shows the previous user’s counts', async () => {
  const store = useAppStore()
  noticeCountRefresher.start()
  store.SETUID(8)
  await reply({ socket_count: 3 })
  expect(getCounts()).toEqual({ requests: 2, badge: 0 })

  noticeCountRefresher.stop()
  store.LOGOUT()
  store.LOGIN({ token: 'other' })
  noticeCountRefresher.start()
  await reply({ socket_count: 3 })
  expect(getCounts()).toEqual({ requests: 3, badge: 0 })
  await reply({ socket_count: 6 })
  expect(getBadge()).toBe(6)
})

test('adds a `list` to the last interaction, so that the messages tab shows it, without changing the reply', async () => {
  const data = { interactive: { count: 1, last_msg: { create_time: '2024-05-01 08:05:00' } } }
  noticeCountRefresher.start()
  await reply(data)
  expect(useAppStore().noticeCountData).toEqual({
    interactive: { count: 1, last_msg: { create_time: '2024-05-01 08:05:00', list: [1] } },
  })
  expect(data.interactive.last_msg).not.toHaveProperty('list')
})

test('marks received quotes as read with one request at a time, and ignores an invalid reply and one for a previous login', async () => {
  const store = useAppStore()
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT({ unread_count: 4, version: 1 })
  const first = noticeCountRefresher.markSupplyQuoteRead()
  expect(noticeCountRefresher.markSupplyQuoteRead()).toBe(first)
  await reply({ snapshot: { unread_count: 0, version: 2 } })
  expect(await first).toBe(true)
  expect(getBadge()).toBe(0)

  for (const version of ['', -1, undefined]) {
    const read = noticeCountRefresher.markSupplyQuoteRead()
    await reply({ snapshot: { unread_count: 9, version } })
    expect(await read).toBe(false)
    expect(getBadge()).toBe(0)
  }

  const late = noticeCountRefresher.markSupplyQuoteRead()
  store.LOGOUT()
  await reply({ snapshot: { unread_count: 9, version: 9 } })
  expect(await late).toBe(false)
  expect(getBadge()).toBe(0)
  expect(await noticeCountRefresher.markSupplyQuoteRead()).toBe(false)
})
