/*
 * Runs the pickers behind the real permission guard, with stubs in place of the phone's own
 * functions, and answers the guard's dialogs as a user would. Where a dialog is expected, a test
 * starts the picker without awaiting it, answers the dialogs in their order and only then awaits
 * the result, because the promise stays pending until the last answer. The final test covers the
 * notice shown beside the system's own permission questions.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { actionSheets, modals } from '@/platform/feedback'
import { mediaPicker } from '@/platform/phone/mediaPicker'
import { chooseImages, chooseLocation, chooseVideo, scanCode } from '@/platform/pickers'
import { storage } from '@/platform/storage'
import { revokeAppPrivacyConsent, setAppPrivacyConsent } from '@/session/consent'
import { installPermissionGuard } from './permissionGuard'
import { installPermissionNotice, permissionNotice } from './permissionNotice'

/**
 * `vi.mock` is moved above the other statements, and its factory calls this helper. Without
 * `vi.hoisted`, the helper wouldn't exist yet at that moment.
 */
const refuse = vi.hoisted(() => (code: string) => () => Promise.reject(Object.assign(new Error('no access'), { code })))
vi.mock('@capacitor/camera', () => ({
  Camera: { takePhoto: refuse('OS-PLUG-CAMR-0003'), chooseFromGallery: refuse('OS-PLUG-CAMR-0005') },
}))

const pick = vi.fn()
const request = vi.fn()
const openSettings = vi.fn()
const scan = vi.fn()

// The defaults stand for a user who grants everything: an empty `denied` list means permission.
// `openSettings` isn't reset here, so a test that counts its calls must do that itself.
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  pick
    .mockReset()
    .mockResolvedValue({ files: [{ webPath: 'data:image/png;base64,AAAA', name: 'a.png', type: 'image/png' }] })
  request.mockReset().mockResolvedValue({ denied: [] })
  scan.mockReset().mockResolvedValue({ text: 'https://example.com' })
  vi.stubGlobal('orvappMediaPicker', { pick })
  vi.stubGlobal('orvappPermissions', { request, openSettings })
  vi.stubGlobal('orvappCodeScanner', { scan })
  vi.stubGlobal('orvappPlacePicker', { choose: async () => ({ place: { name: '中关村' } }) })
  setAppPrivacyConsent(true)
  installPermissionGuard()
})

/**
 * The guard asks for the device on each use, so a test can switch the platform halfway.
 */
const setDevice = (platform: string, brand = '') => vi.stubGlobal('orvaneDevice', { platform, brand })

/** Answers the next dialog. */
async function answerDialog(title: string, confirm: boolean) {
  // The dialog appears only after some asynchronous steps of the guard, so this waits until the
  // expected one is first in the list.
  await vi.waitFor(() => expect(modals[0]?.options.title).toBe(title))
  modals[0]!.answer({ confirm, text: '' })
}

/**
 * Without an item, the answer is undefined, as when the user closes the sheet.
 */
async function chooseFromSheet(item?: string) {
  await vi.waitFor(() => expect(actionSheets).toHaveLength(1))
  const { options, answer } = actionSheets[0]!
  answer(item ? options.indexOf(item) : undefined)
}

// Only Android needs a permission before the camera opens. iOS asks by itself.
test.each([
  ['android', '拍摄', ['camera'], [{ permissions: ['android.permission.CAMERA'] }]],
  ['android', '从相册选择', ['album'], undefined],
  ['ios', '拍摄', ['camera'], undefined],
])(
  'on %s, %s opens only this source, and requests only the necessary permissions',
  async (platform, item, sources, requested) => {
    setDevice(platform)
    const files = chooseImages({ count: 3 })
    await chooseFromSheet(item)
    expect((await files).map(file => file.name)).toEqual(['a.png'])
    expect(pick).toHaveBeenCalledWith({ kind: 'image', count: 3, compressed: true, sources })
    // `lastCall` is undefined if no permission was requested, which is what the last two rows
    // expect.
    expect(request.mock.lastCall).toEqual(requested)
  },
)

test("in a browser, the app doesn't ask for the source", async () => {
  setDevice('browser')
  // Awaiting directly works because no action sheet opens. If one did, nobody would answer it and
  // the test would time out.
  await chooseVideo()
  expect(pick).toHaveBeenCalledWith({ kind: 'video', count: 1, compressed: true, sources: ['album', 'camera'] })
})

test('chooses no files if the user closes the choice of the source', async () => {
  setDevice('android')
  const files = chooseImages()
  await chooseFromSheet()
  expect(await files).toEqual([])
  expect(pick).not.toHaveBeenCalled()
})

test("if the camera isn't allowed, offers to open the settings", async () => {
  setDevice('android')
  // Scanning needs the camera permission on Android whatever its sources are, and a refusal ends
  // the attempt before the scanner opens.
  request.mockResolvedValue({ denied: ['android.permission.CAMERA'] })
  const text = scanCode()
  await answerDialog('无法使用相机', true)
  expect(await text).toBeUndefined()
  expect(openSettings).toHaveBeenCalled()
  expect(scan).not.toHaveBeenCalled()

  // The stub still denies the camera, so a result here shows that the guard makes no request on
  // iOS.
  setDevice('ios') // asks for the permission by itself
  expect(await scanCode()).toBe('https://example.com')
})

test.each([
  ['camera', '无法使用相机'],
  ['album', '无法使用相册'],
] as const)('if an iPhone refuses the %s, offers to open the settings', async (source, title) => {
  setDevice('ios')
  // The real picker takes the stub's place, so that the refusals of the mocked camera plugin reach
  // the guard as a `SourceRefusedError`. A single source also skips the action sheet.
  vi.stubGlobal('orvappMediaPicker', mediaPicker)
  openSettings.mockReset()
  const files = chooseImages({ sourceType: [source] })
  await answerDialog(title, true)
  expect(await files).toEqual([])
  expect(openSettings).toHaveBeenCalledOnce()
})

test('explains a failed picker, but not a cancelled one', async () => {
  setDevice('android')
  // The guard tells the two failures apart by the text of the error: "cancelled" contains "cancel"
  // and stays silent, while "out of memory" brings up a dialog. Both end with an empty list.
  pick.mockRejectedValueOnce(new Error('User cancelled'))
  expect(await chooseImages({ sourceType: ['album'] })).toEqual([])
  pick.mockRejectedValueOnce(new Error('out of memory'))
  const files = chooseImages({ sourceType: ['album'] })
  await answerDialog('未能选择照片或视频', true)
  expect(await files).toEqual([])
})

test('explains the use of the location once, and again after consent was withdrawn', async () => {
  // A refusal isn't stored, so the next call explains again. Only after the user accepts does the
  // third call go ahead without a dialog.
  const refused = chooseLocation()
  await answerDialog('定位权限说明', false)
  expect(await refused).toBeUndefined()

  const explained = chooseLocation()
  await answerDialog('定位权限说明', true)
  expect(await explained).toMatchObject({ name: '中关村' })
  expect(await chooseLocation()).toMatchObject({ name: '中关村' })

  revokeAppPrivacyConsent()
  expect(storage.get('APP_PERMISSION_NOTICE_ACK')).toBeUndefined()
  // Consent is asked for first. Refusing it ends the attempt before the location is explained,
  // whereas agreeing leads on to the second dialog.
  const forbidden = chooseLocation()
  await answerDialog('隐私授权提示', false)
  expect(await forbidden).toBeUndefined()
  const agreed = chooseLocation()
  await answerDialog('隐私授权提示', true)
  await answerDialog('定位权限说明', true)
  expect(await agreed).toMatchObject({ name: '中关村' })
})

test('on a Huawei phone, explains each permission while the system asks for it', () => {
  // Keeps the callbacks by name, so that the test itself can report when the system asks and when
  // the user has answered.
  const listeners: Record<string, (event: { permissions: string[] }) => void> = {}
  const addListener = async (moment: string, listener: () => void) => {
    listeners[moment] = listener
    return { remove: () => {} }
  }
  vi.stubGlobal('orvappPermissions', { addListener })
  setDevice('android', 'Xiaomi')
  expect(installPermissionNotice()).toBeUndefined()

  // The brand must be recognised despite the spaces and capitals.
  setDevice('android', ' HUAWEI ')
  const stop = installPermissionNotice()!
  const [camera, microphone] = ['android.permission.CAMERA', 'android.permission.RECORD_AUDIO']
  // There is no explanation for NFC.
  listeners.asked!({ permissions: [camera, microphone, 'android.permission.NFC'] as string[] })
  // The dot matches no line break, so the pattern allows exactly two paragraphs and would fail if
  // NFC added a third.
  expect(permissionNotice.value).toMatch(/^相机权限：.*\n\n麦克风权限：.*$/)
  listeners.answered!({ permissions: [camera!] })
  expect(permissionNotice.value).toMatch(/^麦克风权限：.*$/)
  // The microphone question is still unanswered here, so stopping must clear the remaining text
  // too.
  stop()
  expect(permissionNotice.value).toBe('')
})
