import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getVersionLatest } from '@/api/version'
import { feedback, modals } from '@/platform/feedback'
import { openExternal } from '@/platform/openExternal'
import { storage } from '@/platform/storage'
import { buildConfig } from '@/session/config'
import { scheduleVersionCheck } from './appUpdate'
import { getVersionUpdateDecision, shouldShowUpdatePrompt } from './versionRule'

vi.mock('@/api/version', () => ({ getVersionLatest: vi.fn() }))
vi.mock('@/platform/openExternal', () => ({ openExternal: vi.fn((url: string) => url !== '') }))

test.each([
  ['1.2.3', '1.3.0', 'forced'],
  ['1.2.3', '2.0.0', 'forced'],
  ['1.2.3', '1.2.4', 'optional'],
  ['1.2.3', '1.2.3', 'none'],
  ['1.2.3', '1.1.9', 'none'],
  ['2.0.0', '1.9.9', 'none'],
  ['1.2.3', '1.2.3.1', 'none'], // only the first three numbers count
  ['1.2', '1.2.0', 'none'],
  ['2.0.3-beta1', '2.0.30', 'none'], // 2.0.3-beta1 counts as 2.0.31
])('from %s to %s the update is %s', (installed, latest, kind) =>
  expect(getVersionUpdateDecision(installed, latest)).toEqual({
    needUpdate: kind !== 'none',
    isForceUpdate: kind === 'forced',
  }),
)

test("a build for an app store's review never offers an update", () => {
  for (const [channel, prompts] of [
    ['release', true],
    ['Audit', false],
    ['review', false],
  ] as const) {
    buildConfig.buildChannel = channel
    expect(shouldShowUpdatePrompt()).toBe(prompts)
  }
  buildConfig.buildChannel = 'release'
})

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 4, 3, 12) })
  vi.stubGlobal('orvaneDevice', { platform: 'android' })
})
afterEach(() => storage.remove('APP_UPDATE_PROMPT_DATE'))

const setLatestVersion = (version?: string, url?: string) =>
  vi.mocked(getVersionLatest).mockResolvedValue({ status: 200, data: { data: { version, url } } })

async function openUpdateDialog() {
  scheduleVersionCheck()
  await vi.advanceTimersByTimeAsync(3000) // the delay of the check
  return modals[0]
}

test('a postponed optional update is offered again on the next day', async () => {
  setLatestVersion('1.0.999', 'https://example.com/app.apk') // the installed version also begins with 1.0
  const dialog = await openUpdateDialog()
  expect(dialog!.options).toMatchObject({ content: '发现新版本 1.0.999，是否立即更新？', showCancel: true })
  dialog!.answer({ confirm: false, text: '' })
  expect(await openUpdateDialog()).toBeUndefined()

  vi.setSystemTime(new Date(2027, 4, 4, 9))
  const nextDialog = await openUpdateDialog()
  nextDialog!.answer({ confirm: true, text: '' })
  await vi.advanceTimersByTimeAsync(0)
  expect(openExternal).toHaveBeenCalledWith('https://example.com/app.apk')
})

test('a package with an HTTP URL is downloaded over HTTPS', async () => {
  setLatestVersion('9.0.0', 'http://example.com/app.apk')
  const dialog = await openUpdateDialog()
  dialog!.answer({ confirm: true, text: '' })
  await vi.advanceTimersByTimeAsync(0)
  expect(openExternal).toHaveBeenCalledWith('https://example.com/app.apk')
})

test('a forced update is offered until the user accepts, in one dialog at a time', async () => {
  setLatestVersion('9.0.0') // without a URL, so the accepted download fails
  for (const _ of [1, 2]) await openUpdateDialog()
  expect(modals).toHaveLength(1)
  modals[0]!.answer({ confirm: false, text: '' })
  await vi.advanceTimersByTimeAsync(0)
  expect(modals[0]!.options).toMatchObject({ content: '发现新版本 9.0.0，请立即更新以继续使用', showCancel: false })
  modals[0]!.answer({ confirm: true, text: '' })
  await vi.advanceTimersByTimeAsync(0)
  expect(feedback.toast?.title).toBe('下载地址不存在')
})

test('offers nothing without a reply, without a version, or in a browser', async () => {
  setLatestVersion()
  expect(await openUpdateDialog()).toBeUndefined()
  vi.mocked(getVersionLatest).mockRejectedValue('请求失败')
  expect(await openUpdateDialog()).toBeUndefined()
  setLatestVersion('9.0.0')
  vi.stubGlobal('orvaneDevice', undefined)
  expect(await openUpdateDialog()).toBeUndefined()
})
