import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useAppStore } from '@/session/store'
import { useKept } from './useKept'

test('prices are asked for again when a login ends on the way', async () => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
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
  void kept.refresh()
  expect(ask).toHaveBeenCalledTimes(2)
})
