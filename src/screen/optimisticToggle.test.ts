import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { feedback } from '@/platform/feedback'
import { isOnline } from '@/platform/network'
import { announceUserSwitch } from '@/platform/userSwitch'
import { useAppStore } from '@/session/store'
import { optimisticToggle } from './optimisticToggle'

vi.mock('@/platform/network')

const refused = { status: 400, message: '点赞太多了' }
const lost = { unanswered: true, maybeApplied: true }

function setUp(online: boolean) {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  vi.mocked(isOnline).mockResolvedValue(online)
  Object.assign(feedback, { toast: undefined })
}

// Each case: the errors of the requests (`undefined`: it succeeds), whether the phone is online, and the expected state
// and toast. 请求失败 is the error of a request that certainly had no effect. It isn't sent again.
test.each([
  ['after a refusal', [refused], true, false, '点赞太多了'],
  ['without a network', ['请求失败'], false, false, '网络不可用，请检查后重试'],
  ['when the reply got lost', [lost, undefined], true, true, undefined],
  [
    'when the first request succeeded without a reply, and the retry is refused',
    [lost, refused],
    true,
    true,
    undefined,
  ],
  ['when no request gets a reply', [lost, lost, lost], true, false, '未收到处理结果，可能已经成功，请核对后再操作'],
])('%s, shows the resulting state and the reason', async (_, outcomes, online, expected, toastText) => {
  setUp(online)
  let on = false
  const remaining = [...outcomes]
  const send = vi.fn(async () => {
    const failure = remaining.shift()
    if (failure) throw failure
  })
  const settled = optimisticToggle('heart', {
    apply: () => {
      on = true
    },
    rollback: () => {
      on = false
    },
    send,
  })
  expect({ on, sent: send.mock.calls.length }).toEqual({ on: true, sent: 1 })
  await vi.advanceTimersByTimeAsync(outcomes.length > 1 ? 3000 : 0) // later, the toast would be gone
  await settled
  expect({ on, toastText: feedback.toast?.title, remaining }).toEqual({ on: expected, toastText, remaining: [] })
})

// Each case: the state that each tap wants, for each request the milliseconds until it succeeds or its error, and the
// expected state. A request without a reply times out after 5 seconds and is sent again. After another tap it isn't:
// then the next request waits until this one has ended. Of the taps during a request, only the last is sent.
test.each([
  ['once, and the replies come after the timeouts', [true], [30_000, 30_000, 30_000], true],
  ['twice, and both requests succeed', [true, false], [500, 500], false],
  ['twice, and the first request succeeds late', [true, false], [20_000, 500], false],
  ['twice, and the first is refused', [true, false], [refused, 500], false],
  ['twice, and the second is refused', [true, false], [500, refused], true],
  ['three times', [true, false, true], [500, 500], true],
])('the screen and the server end in the same state: tapped %s', async (_, taps, outcomes, end) => {
  setUp(true)
  const heart = { shown: false, saved: false }
  const remaining = [...outcomes]
  async function send(wanted: boolean) {
    const outcome = remaining.shift()
    if (typeof outcome !== 'number') throw outcome
    await new Promise(resolve => {
      setTimeout(resolve, outcome)
    })
    heart.saved = wanted
  }
  for (const wanted of taps)
    void optimisticToggle('heart', {
      apply: () => {
        heart.shown = wanted
      },
      rollback: () => {
        heart.shown = !wanted
      },
      send: () => send(wanted),
    })
  expect(heart).toEqual({ shown: taps.at(-1), saved: false })
  await vi.runAllTimersAsync()
  expect({ ...heart, remaining }).toEqual({ shown: end, saved: end, remaining: [] })
})

test("a lost request doesn't delay the promise when the retry has succeeded", async () => {
  setUp(true)
  const send = vi.fn(async () => {}).mockReturnValueOnce(new Promise(() => {}))
  const onSettled = vi.fn()
  void (optimisticToggle('star', { apply: vi.fn(), rollback: vi.fn(), send }) as Promise<void>).then(onSettled)
  await vi.advanceTimersByTimeAsync(6000) // 5 seconds until the timeout, and 1 until the retry
  expect(onSettled).toHaveBeenCalled()
})

test("a running toggle of the previous user doesn't delay the next user's", async () => {
  setUp(true)
  const tap = (send: () => Promise<unknown>) => optimisticToggle('moon', { apply: vi.fn(), rollback: vi.fn(), send })
  void tap(() => new Promise(() => {}))
  announceUserSwitch()
  const send = vi.fn(async () => {})
  await tap(send)
  expect(send).toHaveBeenCalledTimes(1)
})

test("the next user's toggle isn't sent a second time when the previous user's request ends", async () => {
  setUp(true)
  const tap = (send: () => Promise<unknown>) =>
    void optimisticToggle('sun', { apply: vi.fn(), rollback: vi.fn(), send })
  const replyAfter = (ms: number) =>
    vi.fn(
      () =>
        new Promise(resolve => {
          setTimeout(resolve, ms)
        }),
    )
  tap(replyAfter(1000))
  announceUserSwitch()
  const send = replyAfter(3000)
  tap(send)
  await vi.runAllTimersAsync()
  expect(send).toHaveBeenCalledTimes(1)
})
