import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { pageKey } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useCachedLoad } from './useCachedLoad'

vi.mock('@/platform/network', () => ({ isOnline: async () => true, onNetworkChange: () => () => {} }))

function createLoader(getKey: () => string, fetchData: () => Promise<string>) {
  const app = createApp({})
  app.provide(pageKey, { visible: { value: true } } as never)
  return app.runWithContext(() => useCachedLoad(getKey, fetchData))
}

/** A request that waits until the test resolves it. */
function createPendingRequest() {
  let resolve = (_: string) => {}
  const fetchData = vi.fn(() => new Promise<string>(resolveReply => (resolve = resolveReply)))
  return { fetchData, resolveLatest: (reply: string) => resolve(reply) }
}

test('loads again if the user is signed out during a request', async () => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  const { fetchData, resolveLatest } = createPendingRequest()
  const prices = createLoader(() => 'gpu', fetchData)
  void prices.load()
  useAppStore().LOGOUT()
  resolveLatest('prices for a user')
  await vi.waitFor(() => expect(fetchData).toHaveBeenCalledTimes(2))
  resolveLatest('prices for visitors')
  await vi.waitFor(() => expect(prices.data).toBe('prices for visitors'))
})

test('skips a silent reload while another request is running', async () => {
  setActivePinia(createPinia())
  const { fetchData, resolveLatest } = createPendingRequest()
  const prices = createLoader(() => 'gpu', fetchData)
  const first = prices.load()
  await prices.load({ silent: true })
  expect(fetchData).toHaveBeenCalledTimes(1)
  resolveLatest('slow')
  await first
  expect(prices.data).toBe('slow')
  void prices.load({ silent: true })
  expect(fetchData).toHaveBeenCalledTimes(2)
})

test('reports an error once if the key has changed during the request', async () => {
  setActivePinia(createPinia())
  const key = ref('gpu')
  const rejects: ((error: unknown) => void)[] = []
  const prices = createLoader(
    () => key.value,
    () =>
      new Promise((_, reject) => {
        rejects.push(reject)
      }),
  )
  const first = prices.load()
  key.value = 'memory'
  const second = prices.load()
  rejects[1]!('请求失败')
  expect(await second).toBe('请求失败')
  rejects[0]!('请求失败')
  expect(await first).toBeUndefined()
})

test('shows the loading state on a retry, the time of outdated data, and the cached data of each key', async () => {
  setActivePinia(createPinia())
  const key = ref('gpu')
  const fetchData = vi.fn(() => Promise.reject<string>('请求失败'))
  const prices = createLoader(() => key.value, fetchData)
  expect(await prices.load()).toBe('请求失败')
  expect(prices).toMatchObject({ failure: { kind: 'error' }, outdatedSince: undefined })
  fetchData.mockResolvedValueOnce('218,600')
  const retry = prices.load()
  expect(prices.failure).toBeUndefined()
  await retry
  expect(prices.outdatedSince).toBeUndefined()
  await prices.load({ silent: true }) // fails
  expect(prices).toMatchObject({ data: '218,600', outdatedSince: expect.any(Number) })
  key.value = 'memory'
  expect(prices).toMatchObject({ data: undefined, outdatedSince: undefined })
  key.value = 'gpu'
  expect(prices.data).toBe('218,600')
})
