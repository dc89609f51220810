import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sendRequest, uploadFile } from './http'
import { isOnline } from './network'

vi.mock('./network', () => ({ isOnline: vi.fn(async () => true) }))

const createFakeXhr = () => ({
  upload: {} as { onprogress?: (event: object) => void },
  onabort: () => {},
  aborted: false,
  open() {},
  send() {},
  abort() {
    xhr.aborted = true
    xhr.onabort()
  },
})

/** The request of the last upload. The test reports its progress. */
let xhr: ReturnType<typeof createFakeXhr>

beforeEach(() => {
  vi.useFakeTimers()
  xhr = createFakeXhr()
  vi.stubGlobal('XMLHttpRequest', function () {
    return xhr
  })
})
afterEach(() => {
  vi.useRealTimers()
})

test('a slow upload continues as long as it makes progress, and fails after a minute without any', async () => {
  const result = uploadFile({ url: '/api/upload/video', file: new Blob(['video']) }).catch(error => error)
  for (let minute = 1; minute <= 10; minute += 1) {
    await vi.advanceTimersByTimeAsync(59_000)
    xhr.upload.onprogress!({ loaded: minute, total: 10 })
  }
  expect(xhr.aborted).toBe(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await result).toMatchObject({ message: 'upload failed' })
})

/** Stubs `fetch` with these replies, one for each attempt. The last one is repeated. */
const stubReplies = (...replies: (() => Promise<Response>)[]) =>
  vi.stubGlobal(
    'fetch',
    vi.fn(() => (replies.length > 1 ? replies.shift()! : replies[0]!)()),
  )
const reset = async () => {
  throw new TypeError('Failed to fetch')
}
const breakOff = async () =>
  new Response(new ReadableStream({ start: body => body.error(new TypeError('network error')) }))
const silence = () => new Promise<Response>(() => {})
const reply = async () => new Response('"现货"')

test.each([
  ['again after a failure', [reset, reply], 500, 2],
  ['again if its body breaks off', [breakOff, breakOff, reply], 2000, 3],
  ['again after ten seconds without a reply', [silence, reply], 10_000, 2],
  ['again after a failure, although the first attempt is still waiting', [silence, reset, reply], 11_500, 3],
])('a repeatable request is sent %s', async (_, replies, time, count) => {
  stubReplies(...replies)
  const result = sendRequest({ method: 'get', url: '/api/a', repeatable: true })
  await vi.advanceTimersByTimeAsync(time - 1)
  expect(fetch).toHaveBeenCalledTimes(count - 1)
  await vi.advanceTimersByTimeAsync(1)
  expect(await result).toBe('现货')
})

test.each([
  ['it could do something twice', false, true, 1],
  ['the phone is offline', true, false, 1],
  ['it has failed three times', true, true, 3],
])('a request fails when %s', async (_, repeatable, online, count) => {
  vi.mocked(isOnline).mockResolvedValue(online)
  stubReplies(reset)
  const result = sendRequest({ method: 'get', url: '/api/a', repeatable }).catch(() => 'failed')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await result).toBe('failed')
  expect(fetch).toHaveBeenCalledTimes(count)
})

test.each([
  ["the server's own status", 500, '{"status":400,"message":"库存不足"}', { status: 400, message: '库存不足' }],
  ['a reason without a status', 422, '{"message":"库存不足"}', { status: 422, message: '库存不足' }],
  [
    'no success, whatever its body says',
    400,
    '{"status":200,"message":"库存不足"}',
    { status: 400, message: '库存不足' },
  ],
  ['a reason as a text', 403, '图片含有违规内容', { status: 403, message: '图片含有违规内容' }],
  [
    'a gateway that has refused it',
    413,
    '<html>413 Request Entity Too Large</html>',
    { status: 413, message: '文件太大，请换一个小一些的' },
  ],
  ['a gateway that knows no outcome', 502, '<html>502 Bad Gateway</html>', '<html>502 Bad Gateway</html>'],
])('a failed reply has %s', async (_, status, text, body) => {
  stubReplies(async () => new Response(text, { status }))
  expect(await sendRequest({ method: 'post', url: '/api/a' })).toEqual(body)
})
