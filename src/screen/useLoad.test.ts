import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, nextTick, ref } from 'vue'
import { feedback } from '@/platform/feedback'
import { reportOnline } from '@/platform/network'
import { pageKey } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { useLoad } from './useLoad'

type Reply = Promise<{ data: string }>

function load(call: () => Reply, options?: Parameters<typeof useLoad>[1], visible = ref(true)) {
  const app = createApp({})
  app.provide(pageKey, { visible } as never)
  return app.runWithContext(() => useLoad<unknown>(call, options))
}

test.each([
  ['was for the signed-in user', () => Promise.resolve({ data: 'for the user' })],
  ['is a failed login', () => Promise.reject({ redirectToLogin: true })],
])(
  'loads again for the visitor when the login ends during the request, and the reply %s',
  async (_, createFirstReply) => {
    setActivePinia(createPinia())
    useAppStore().LOGIN({ token: 'a', time: 3600 })
    const replies: ((reply: { data: string } | Reply) => void)[] = []
    const call = vi.fn(
      () =>
        new Promise<{ data: string }>(resolve => {
          replies.push(resolve)
        }),
    )
    const loaded = load(call)
    useAppStore().LOGOUT()
    replies[0]!(createFirstReply())
    await vi.waitFor(() => expect(call).toHaveBeenCalledTimes(2))
    expect(loaded.data).toBeUndefined()
    replies[1]!({ data: 'for everybody' })
    await nextTick()
    await vi.waitFor(() => expect(loaded.data).toBe('for everybody'))
  },
)

test('a lazy load waits for `reload`, and its reply is ignored if the data was set meanwhile', async () => {
  setActivePinia(createPinia())
  let reply = (_: { data: string }) => {}
  const loaded = load(
    () =>
      new Promise(resolve => {
        reply = resolve
      }),
    { lazy: true },
  )
  expect(loaded.initialLoading).toBe(false)
  const reloaded = loaded.reload()
  expect(loaded.initialLoading).toBe(true)
  loaded.setData('known')
  reply({ data: 'late' })
  await reloaded
  expect(loaded).toMatchObject({ data: 'known', loading: false })
})

test('after a new query, the old data goes unless the reply comes at once', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  let query = 'first'
  let duration = 0
  const loaded = load(async () => {
    const data = query
    await new Promise(resolve => {
      setTimeout(resolve, duration)
    })
    return { data }
  })
  await vi.advanceTimersByTimeAsync(0)

  ;[query, duration] = ['quick', 100]
  void loaded.reset()
  await vi.advanceTimersByTimeAsync(90)
  expect(loaded.data).toBe('first')
  await vi.advanceTimersByTimeAsync(200)
  expect(loaded.data).toBe('quick')

  ;[query, duration] = ['slow', 1000]
  void loaded.reset()
  await vi.advanceTimersByTimeAsync(300)
  expect(loaded).toMatchObject({ data: undefined, initialLoading: true })
  await vi.advanceTimersByTimeAsync(1000)
  expect(loaded.data).toBe('slow')
  vi.useRealTimers()
})

const succeed = () => Promise.resolve({ data: 'there' })
const fail = () => Promise.reject<{ data: string }>({ status: 400, message: '商品已下架' })

test.each([
  ['reload', true, succeed, false],
  ['silent reload', false, succeed, true],
  ['second try', true, fail, false],
  ['silent second try', false, fail, true],
  ['silent first load', true, undefined, true],
])('whether the failure of a %s is reported: %s', async (_, isReported, previousLoad, silent) => {
  vi.stubGlobal('navigator', { onLine: true })
  setActivePinia(createPinia())
  const onFailure = vi.fn()
  const call = vi.fn(fail)
  const loaded = load(call, { lazy: true, onFailure })
  if (previousLoad) {
    call.mockImplementationOnce(previousLoad)
    await loaded.reload()
    onFailure.mockClear()
  }
  await loaded.reload({ silent })
  expect(onFailure).toHaveBeenCalledTimes(Number(isReported))
})

test('after a failed reload a toast says why and the data stays, unless it needs a login', async () => {
  vi.stubGlobal('navigator', { onLine: true })
  setActivePinia(createPinia())
  const call = vi.fn(fail).mockImplementationOnce(succeed)
  const loaded = load(call, { lazy: true })
  await loaded.reload()
  await loaded.reload()
  expect(feedback.toast?.title).toBe('商品已下架')
  expect(loaded).toMatchObject({ data: 'there', problem: undefined, failure: { kind: 'refused' } })
  call.mockRejectedValueOnce({ redirectToLogin: true })
  await loaded.reload()
  expect(loaded).toMatchObject({ data: undefined, problem: { kind: 'guest' } })
})

test('a failed load is repeated when the network is back, on a covered page when the user returns, but not after a refusal', async () => {
  vi.stubGlobal('navigator', { onLine: true })
  setActivePinia(createPinia())
  const visible = ref(true)
  const call = vi.fn(() => Promise.reject<{ data: string }>('请求失败'))
  const loaded = load(call, {}, visible)
  await vi.waitFor(() => expect(loaded.problem?.kind).toBe('error'))
  reportOnline()
  expect(call).toHaveBeenCalledTimes(2)
  await vi.waitFor(() => expect(loaded.loading).toBe(false))

  visible.value = false
  await nextTick()
  reportOnline()
  expect(call).toHaveBeenCalledTimes(2)
  call.mockResolvedValue({ data: 'there' })
  visible.value = true
  await vi.waitFor(() => expect(loaded.data).toBe('there'))
  reportOnline()
  expect(call).toHaveBeenCalledTimes(3)

  call.mockRejectedValue({ status: 400, message: '商品已下架' })
  loaded.clear()
  await loaded.reload()
  reportOnline()
  expect(call).toHaveBeenCalledTimes(4)
})

test('a load that needs a login is repeated after signing in, even if it is lazy', async () => {
  setActivePinia(createPinia())
  const visible = ref(true)
  const call = vi.fn(() => Promise.resolve({ data: 'mine' })).mockRejectedValueOnce({ redirectToLogin: true })
  const loaded = load(call, { lazy: true }, visible)
  await loaded.reload()
  expect(loaded.problem?.kind).toBe('guest')
  visible.value = false // the login page covers this one
  await nextTick()
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  visible.value = true
  await vi.waitFor(() => expect(loaded.data).toBe('mine'))
})
