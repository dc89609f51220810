import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { pageKey } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useLoad } from './useLoad'

type Answer = Promise<{ data: string }>

test.each([
  ['was for a member', () => Promise.resolve({ data: 'for a member' })],
  ['failed with it', () => Promise.reject({ redirectToLogin: true })],
])('what visitors may see, too, is asked for again when the login ends on the way and the answer %s', async (_, first) => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  const answers: ((answer: { data: string } | Answer) => void)[] = []
  const call = vi.fn(() => new Promise<{ data: string }>((resolve) => { answers.push(resolve) }))
  const app = createApp({})
  app.provide(pageKey, { visible: { value: true } } as never)
  const loaded = app.runWithContext(() => useLoad(call))
  useAppStore().LOGOUT()
  answers[0]!(first())
  await vi.waitFor(() => expect(call).toHaveBeenCalledTimes(2))
  expect(loaded.data).toBeUndefined()
  answers[1]!({ data: 'for everybody' })
  await nextTick()
  await vi.waitFor(() => expect(loaded.data).toBe('for everybody'))
})
