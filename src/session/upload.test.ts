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

test('a picture is stored under the person\'s login', async () => {
  expect(await uploadImage(photo)).toBe('https://example.com/a.jpg')
  expect(uploadFile).toHaveBeenCalledWith(expect.objectContaining({ url: '/api/upload/image', headers: { 'Form-type': 'app', 'X-Token': 'Bearer abc' } }))
})

test.each<[string, () => void, string]>([
  ['the server refuses', () => vi.mocked(uploadFile).mockResolvedValue({ status: 400, message: '图片含有违规内容' }), '图片含有违规内容'],
  ['the line breaks', () => vi.mocked(uploadFile).mockRejectedValue(new Error('upload failed')), '头像上传失败'],
  ['no address comes back', () => vi.mocked(uploadFile).mockResolvedValue({ status: 200, data: {} }), '头像上传失败'],
  ['it is no picture', () => vi.mocked(shrinkPicture).mockRejectedValue(new Error('InvalidStateError')), '无法识别这个文件，请选择 JPG 或 PNG 图片'],
  ['it is huge', () => vi.mocked(shrinkPicture).mockResolvedValue({ size: 11_000_000 } as File), '图片不能超过 10MB，请换一张小一些的'],
])('when %s, the person reads why', async (_, happen, text) => {
  happen()
  expect(getErrorMessage(await uploadImage(photo).catch(error => error), '头像上传失败')).toBe(text)
})

test('an upload notices too that the login is over', async () => {
  vi.mocked(uploadFile).mockResolvedValue({ status: 410000, message: '登录已失效，请重新登录' })
  expect(await uploadImage(photo).catch(isLoginFailure)).toBe(true)
  expect(useAppStore().isLogin).toBe(false)
})

test('a picture doesn\'t reach the account that was changed to meanwhile', async () => {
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
])('%s may be shown as %s', (url, shown) => expect(normalizeExternalUrl(url, { allowedHosts: ['example.com'] })).toBe(shown))
