import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sendRequest, uploadFile } from './http'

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
  vi.stubGlobal('XMLHttpRequest', function () { return xhr })
})
afterEach(() => { vi.useRealTimers() })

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

test.each([
  ['again if it is repeatable', true, 2],
  ['only once if it could do something twice', false, 1],
])('a request without a reply is sent %s', async (_, repeatable, requestCount) => {
  const replies: ((reply: Response) => void)[] = []
  vi.stubGlobal('fetch', vi.fn(() => new Promise<Response>((resolve) => { replies.push(resolve) })))
  const result = sendRequest({ method: 'get', url: '/api/a', repeatable })
  await vi.advanceTimersByTimeAsync(9000) // a repeatable one is sent again after ten seconds
  expect(fetch).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(40_000)
  expect(fetch).toHaveBeenCalledTimes(requestCount)
  replies.at(-1)!(new Response('"现货"'))
  expect(await result).toBe('现货')
})
