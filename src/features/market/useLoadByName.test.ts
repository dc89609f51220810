/*
 * Runs the loader that caches by name through slow, overlapping and failing requests. The helper
 * builds it inside an app context, and each test controls when and how the mocked request ends.
 * The expectations cover the error returned by `load` as well as the reactive state, because
 * callers use both.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { pageKey } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useLoadByName } from './useLoadByName'

vi.mock('@/platform/network', () => ({ isOnline: async () => true, onNetworkChange: () => () => {} }))

function load(name: () => string, ask: () => Promise<string>) {
  // `runWithContext` lets the composables inject the page outside a component. The stub has only
  // the visibility flag, hence the cast.
  const app = createApp({})
  app.provide(pageKey, { visible: { value: true } } as never)
  return app.runWithContext(() => useLoadByName(name, ask))
}

test('prices are asked for again when a login ends on the way', async () => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  let answer = (_: string) => {}
  const ask = vi.fn(() => new Promise<string>((resolve) => { answer = resolve }))
  const prices = load(() => 'gpu', ask)
  void prices.load()
  // The login changes while the first request is open, so the member's reply must be dropped and
  // the request repeated.
  useAppStore().LOGOUT()
  answer('for a member')
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
  answer('for everybody')
  await vi.waitFor(() => expect(prices.data).toBe('for everybody'))
})

test('the clock doesn\'t overtake what somebody waits for', async () => {
  setActivePinia(createPinia())
  let answer = (_: string) => {}
  const ask = vi.fn(() => new Promise<string>((resolve) => { answer = resolve }))
  const prices = load(() => 'gpu', ask)
  const first = prices.load()
  await prices.refresh()
  expect(ask).toHaveBeenCalledTimes(1)
  answer('slow')
  await first
  expect(prices.data).toBe('slow')
  void prices.refresh()
  expect(ask).toHaveBeenCalledTimes(2)
})

test('who has chosen something else meanwhile hears once that it failed', async () => {
  setActivePinia(createPinia())
  const name = ref('gpu')
  const ends: ((error: unknown) => void)[] = []
  const prices = load(() => name.value, () => new Promise((_, reject) => { ends.push(reject) }))
  const first = prices.load()
  name.value = 'memory'
  const second = prices.load()
  // The requests end in reverse order. The second load gets its own error. The first then returns
  // undefined, because a failure is written only to the object of the latest load.
  ends[1]!('请求失败')
  expect(await second).toBe('请求失败')
  ends[0]!('请求失败')
  expect(await first).toBeUndefined()
})

test('old prices say since when they are old, and who tries again sees that it is loading', async () => {
  setActivePinia(createPinia())
  const name = ref('gpu')
  const ask = vi.fn(() => Promise.reject<string>('请求失败'))
  const prices = load(() => name.value, ask)
  expect(await prices.load()).toBe('请求失败')
  expect(prices).toMatchObject({ problem: { kind: 'error' }, late: undefined })
  ask.mockResolvedValueOnce('218,600')
  const again = prices.load()
  expect(prices.problem).toBeUndefined()
  await again
  expect(prices.late).toBeUndefined()
  await prices.refresh()
  expect(prices).toMatchObject({ data: '218,600', late: expect.any(Number) })
  // The name watcher runs synchronously, so the data are gone in the same tick. Switching back to
  // gpu restores the cached price without a request.
  name.value = 'memory'
  expect(prices).toMatchObject({ data: undefined, late: undefined })
  name.value = 'gpu'
  expect(prices.data).toBe('218,600')
})
