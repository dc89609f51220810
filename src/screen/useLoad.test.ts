import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, nextTick, ref } from 'vue'
import { tellOnline } from '@/platform/network'
import { pageKey } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useLoad } from './useLoad'

type Answer = Promise<{ data: string }>

function load(call: () => Answer, options?: Parameters<typeof useLoad>[1], visible = ref(true)) {
  const app = createApp({})
  app.provide(pageKey, { visible } as never)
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
  expect(loaded.initialLoading).toBe(false)
  const end = loaded.reload()
  expect(loaded.initialLoading).toBe(true)
  loaded.put('known')
  answer({ data: 'late' })
  await end
  expect(loaded).toMatchObject({ data: 'known', loading: false })
})

test('what nobody had answered comes when the line is back; on a covered page when somebody returns to it', async () => {
  vi.stubGlobal('navigator', { onLine: true })
  setActivePinia(createPinia())
  const visible = ref(true)
  const call = vi.fn(() => Promise.reject<{ data: string }>('请求失败'))
  const loaded = load(call, {}, visible)
  await vi.waitFor(() => expect(loaded.problem?.kind).toBe('error'))
  tellOnline()
  expect(call).toHaveBeenCalledTimes(2)
  await vi.waitFor(() => expect(loaded.loading).toBe(false))

  visible.value = false
  await nextTick()
  tellOnline()
  expect(call).toHaveBeenCalledTimes(2)
  call.mockResolvedValue({ data: 'there' })
  visible.value = true
  await vi.waitFor(() => expect(loaded.data).toBe('there'))
  tellOnline()
  expect(call).toHaveBeenCalledTimes(3)

  call.mockRejectedValue({ status: 400, message: '商品已下架' })
  loaded.clear()
  await loaded.reload()
  tellOnline()
  expect(call).toHaveBeenCalledTimes(4)
})

test('what a visitor couldn\'t see comes after signing in, also when it was asked for', async () => {
  setActivePinia(createPinia())
  const visible = ref(true)
  const call = vi.fn(() => Promise.resolve({ data: 'mine' })).mockRejectedValueOnce({ redirectToLogin: true })
  const loaded = load(call, { lazy: true }, visible)
  await loaded.reload()
  expect(loaded.problem?.kind).toBe('guest')
  visible.value = false
  await nextTick()
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  visible.value = true
  await vi.waitFor(() => expect(loaded.data).toBe('mine'))
})
