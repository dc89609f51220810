import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { pageKey } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useLoad } from './useLoad'

type Answer = Promise<{ data: string }>

function load(call: () => Answer, options?: Parameters<typeof useLoad>[1]) {
  const app = createApp({})
  app.provide(pageKey, { visible: { value: true } } as never)
  return app.runWithContext(() => useLoad<unknown>(call, options))
}

test.each([
  ['was for a member', () => Promise.resolve({ data: 'for a member' })],
  ['failed with it', () => Promise.reject({ redirectToLogin: true })],
])('what visitors may see, too, is asked for again when the login ends on the way and the answer %s', async (_, first) => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  const answers: ((answer: { data: string } | Answer) => void)[] = []
  const call = vi.fn(() => new Promise<{ data: string }>((resolve) => { answers.push(resolve) }))
  const loaded = load(call)
  useAppStore().LOGOUT()
  answers[0]!(first())
  await vi.waitFor(() => expect(call).toHaveBeenCalledTimes(2))
  expect(loaded.data).toBeUndefined()
  answers[1]!({ data: 'for everybody' })
  await nextTick()
  await vi.waitFor(() => expect(loaded.data).toBe('for everybody'))
})

test('a lazy one waits to be asked, and what is known meanwhile counts more than its answer', async () => {
  setActivePinia(createPinia())
  let answer = (_: { data: string }) => {}
  const loaded = load(() => new Promise((resolve) => { answer = resolve }), { lazy: true })
  expect(loaded.waiting).toBe(false)
  const end = loaded.reload()
  expect(loaded.waiting).toBe(true)
  loaded.put('known')
  answer({ data: 'late' })
  await end
  expect(loaded).toMatchObject({ data: 'known', loading: false })
})
