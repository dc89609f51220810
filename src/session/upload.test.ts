import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { uploadFile } from '@/platform/http'
import { shrinkPicture } from '@/platform/shrinkPicture'
import { announceUserSwitch } from '@/platform/userSwitch'
import { getErrorMessage, isLoginFailure } from './errors'
import { normalizeExternalUrl } from './externalUrl'
import { useAppStore } from './store'
import { uploadImage } from './upload'

vi.mock('@/platform/http', () => ({ uploadFile: vi.fn() }))
vi.mock('@/platform/shrinkPicture', () => ({ shrinkPicture: vi.fn() }))

const photo = new File(['photo'], 'a.jpg')

beforeEach(() => {
  setActivePinia(createPinia())
  useAppStore().UPDATE_LOGIN('abc')
  vi.mocked(shrinkPicture).mockResolvedValue(photo)
  vi.mocked(uploadFile).mockResolvedValue({ status: 200, data: { url: 'https://example.com/a.jpg' } })
})

test("uploads a picture with the user's token", async () => {
  expect(await uploadImage(photo)).toBe('https://example.com/a.jpg')
  expect(uploadFile).toHaveBeenCalledWith(
    expect.objectContaining({ url: '/api/upload/image', headers: { 'Form-type': 'app', 'X-Token': 'Bearer abc' } }),
  )
})

test.each<[string, () => void, string]>([
  [
    'the server refuses',
    () => vi.mocked(uploadFile).mockResolvedValue({ status: 400, message: '图片含有违规内容' }),
    '图片含有违规内容',
  ],
  ['the network fails', () => vi.mocked(uploadFile).mockRejectedValue(new Error('upload failed')), '头像上传失败'],
  ['the reply has no URL', () => vi.mocked(uploadFile).mockResolvedValue({ status: 200, data: {} }), '头像上传失败'],
  [
    "the file isn't a picture",
    () => vi.mocked(shrinkPicture).mockRejectedValue(new Error('InvalidStateError')),
    '无法识别这个文件，请选择 JPG 或 PNG 图片',
  ],
  [
    'the picture is too large',
    () => vi.mocked(shrinkPicture).mockResolvedValue({ size: 11_000_000 } as File),
    '图片不能超过 10MB，请换一张小一些的',
  ],
])('when %s, the error has a text for the user', async (_, simulate, text) => {
  simulate()
  expect(getErrorMessage(await uploadImage(photo).catch(error => error), '头像上传失败')).toBe(text)
})

test('an upload with an expired login ends the login', async () => {
  vi.mocked(uploadFile).mockResolvedValue({ status: 410000, message: '登录已失效，请重新登录' })
  expect(await uploadImage(photo).catch(isLoginFailure)).toBe(true)
  expect(useAppStore().isLogin).toBe(false)
})

test('an upload fails when the user changes, but the new login stays', async () => {
  vi.mocked(uploadFile).mockImplementation(async () => {
    await Promise.resolve()
    announceUserSwitch()
    return { status: 200, data: { url: 'https://example.com/a.jpg' } }
  })
  expect(await uploadImage(photo).catch(isLoginFailure)).toBe(true)
  expect(useAppStore().isLogin).toBe(true)
})

test.each([
  ['https://example.com/a?b=1', 'https://example.com/a?b=1'],
  ['HTTPS://Pay.Example.com', 'https://pay.example.com/'],
  ['http://example.com/', undefined],
  ['https://badexample.com/', undefined],
  ['https://example.com.evil.net/', undefined],
  ['https://example.com@evil.net/', undefined],
  ['https://me@example.com/', undefined],
  ['javascript:alert(1)', undefined],
  ['/pages/user/index', undefined],
  [undefined, undefined],
])('the external URL %s is opened as %s', (url, shown) =>
  expect(normalizeExternalUrl(url, { allowedHosts: ['example.com'] })).toBe(shown),
)
