import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { modals } from '@/platform/feedback'
import { pushFacade } from '@/realtime/push'
import { releasePush } from './releasePush'

test.each([
  ['signs out after a retry', true, 'signed out', 1],
  ['stays signed in if the user cancels', false, undefined, 0],
])("asks when the push registration can't be removed, and %s", async (_, confirm, result, logoutCount) => {
  setActivePinia(createPinia())
  vi.spyOn(pushFacade, 'beforeLogout').mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  const endLogin = vi.fn(async () => 'signed out')
  const released = releasePush(endLogin, '退出失败')
  await vi.waitFor(() => expect(modals[0]?.options.content).toContain('解绑推送设备失败'))
  expect(endLogin).not.toHaveBeenCalled()
  modals[0]!.answer({ confirm, text: '' })
  expect(await released).toBe(result)
  expect(endLogin).toHaveBeenCalledTimes(logoutCount)
})
