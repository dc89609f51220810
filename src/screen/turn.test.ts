import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { feedback } from '@/platform/feedback'
import { isOnline } from '@/platform/network'
import { useAppStore } from '@/session/store'
import { turn } from './turn'

vi.mock('@/platform/network')

test.each([
  ['refused', { status: 400, message: '点赞太多了' }, true, false, '点赞太多了'],
  ['without a network', '请求失败', false, false, '网络不可用，请检查后重试'],
  ['when the answer was lost', '请求失败', true, true, undefined],
  ['when the server broke down', { status: 502, message: 'Bad Gateway' }, true, true, undefined],
])('%s, what somebody has turned stands as it most likely is', async (_, failure, online, stays, words) => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  vi.mocked(isOnline).mockResolvedValue(online)
  Object.assign(feedback, { toast: undefined })

  let on = false
  let fail = () => {}
  const send = vi.fn(() => new Promise((_, reject) => { fail = () => reject(failure) }))
  const tap = () => turn('heart', { show: () => { on = !on }, showBack: () => { on = false }, send })
  const end = tap()
  void tap()
  expect([on, send.mock.calls.length]).toEqual([true, 1])
  fail()
  await end
  expect([on, feedback.toast?.title]).toEqual([stays, words])
})
