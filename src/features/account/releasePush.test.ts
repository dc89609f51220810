import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { modals } from '@/platform/feedback'
import { pushFacade } from '@/realtime/push'
import { releasePush } from './releasePush'

test.each([
  ['tries again', true, 'gone', 1],
  ['would rather stay', false, undefined, 0],
])('who can\'t be released from the phone\'s notifications and %s', async (_, confirm, answer, times) => {
  setActivePinia(createPinia())
  vi.spyOn(pushFacade, 'beforeLogout').mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  const leave = vi.fn(async () => 'gone')
  const left = releasePush(leave, '没有退出')
  await vi.waitFor(() => expect(modals[0]?.options.content).toContain('解绑推送设备失败'))
  expect(leave).not.toHaveBeenCalled()
  modals[0]!.answer({ confirm, text: '' })
  expect(await left).toBe(answer)
  expect(leave).toHaveBeenCalledTimes(times)
})
