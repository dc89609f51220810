import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { feedback } from '@/platform/feedback'
import { isOnline } from '@/platform/network'
import { useAppStore } from '@/session/store'
import { turn } from './turn'

vi.mock('@/platform/network')

const refused = { status: 400, message: '点赞太多了' }
const lost = { unanswered: true, mayBeDone: true }

test.each([
  ['refused', [refused], true, false, '点赞太多了'],
  ['without a network', ['请求失败'], false, false, '网络不可用，请检查后重试'],
  ['when the answer was lost', [lost, undefined], true, true, undefined],
  ['when it had arrived, and a second one is refused', [lost, refused], true, true, undefined],
  ['when the line is dead', [lost, lost, lost], true, false, '没有收到服务器的答复，可能已经成功'],
])('%s, what somebody has turned stands as it is', async (_, answers, online, stays, words) => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  vi.mocked(isOnline).mockResolvedValue(online)
  Object.assign(feedback, { toast: undefined })

  let on = false
  const left = [...answers]
  const send = vi.fn(async () => { const failure = left.shift(); if (failure) throw failure })
  const tap = () => turn('heart', { show: () => { on = !on }, showBack: () => { on = false }, send })
  const end = tap()
  void tap()
  expect([on, send.mock.calls.length]).toEqual([true, 1])
  await vi.advanceTimersByTimeAsync(answers.length > 1 ? 3000 : 0) // what it says goes by itself
  await end
  expect([on, feedback.toast?.title, left]).toEqual([stays, words, []])
})
