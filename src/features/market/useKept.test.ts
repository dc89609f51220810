/*
 * Checks how a keyed loader of prices treats overlapping requests, a logout in the middle of one,
 * and failures. The tests hold back or reject the replies of a mocked request, then look at the
 * call count and at the reactive state. An effect scope stands in for a component, and a new Pinia
 * store keeps login state from leaking between tests.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { useAppStore } from '@/session/store'
import { useKept } from './useKept'

vi.mock('@/platform/network', () => ({ isOnline: async () => true }))

test('prices are asked for again when a login ends on the way', async () => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  // Each request replaces `answer` with its own resolver, so the second reply may be sent only
  // after the second call has been seen.
  let answer = (_: string) => {}
  const ask = vi.fn(() => new Promise<string>((resolve) => { answer = resolve }))
  const kept = effectScope().run(() => useKept(() => 'gpu', ask))!
  void kept.load()
  useAppStore().LOGOUT()
  answer('for a member')
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
  answer('for everybody')
  await vi.waitFor(() => expect(kept.data).toBe('for everybody'))
})

test('the clock doesn\'t overtake what somebody waits for', async () => {
  setActivePinia(createPinia())
  let answer = (_: string) => {}
  const ask = vi.fn(() => new Promise<string>((resolve) => { answer = resolve }))
  const kept = effectScope().run(() => useKept(() => 'gpu', ask))!
  const first = kept.load()
  await kept.refresh()
  expect(ask).toHaveBeenCalledTimes(1)
  answer('slow')
  await first
  expect(kept.data).toBe('slow')
  // `refresh` reaches the request before its first await, so the count can be checked at once.
  void kept.refresh()
  expect(ask).toHaveBeenCalledTimes(2)
})

test('old prices say since when they are old, and who tries again sees that it is loading', async () => {
  setActivePinia(createPinia())
  const name = ref('gpu')
  const ask = vi.fn(() => Promise.reject<string>('请求失败'))
  const kept = effectScope().run(() => useKept(() => name.value, ask))!
  await kept.load()
  expect([kept.problem?.kind, kept.late]).toEqual(['error', undefined])
  // Only the next call succeeds. The later `refresh` fails again, which leaves the data in place
  // but makes `late` a number.
  ask.mockResolvedValueOnce('218,600')
  const again = kept.load()
  expect(kept.problem).toBeUndefined()
  await again
  expect(kept.late).toBeUndefined()
  await kept.refresh()
  expect([kept.data, kept.late]).toEqual(['218,600', expect.any(Number)])
  name.value = 'memory'
  expect(kept.late).toBeUndefined()
})
