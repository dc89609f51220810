// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { onNetworkChange } from './network'
import { retryFailedImages } from './retryFailedImages'

vi.mock('./network', () => ({ onNetworkChange: vi.fn() }))

test('a picture that failed is requested twice more, however often it is on the page, and again when the network is back', () => {
  vi.useFakeTimers()
  retryFailedImages()
  document.body.innerHTML = '<img src="/missing.png"><img src="/missing.png">'
  const pictures = [...document.querySelectorAll('img')]
  const setAttribute = vi.spyOn(pictures[0]!, 'setAttribute')
  const countRequests = () => setAttribute.mock.calls.filter(([name]) => name === 'src').length
  const counts = [2999, 1, 15_000, 600_000].map(time => {
    for (const picture of pictures) picture.dispatchEvent(new Event('error'))
    vi.advanceTimersByTime(time)
    return countRequests()
  })
  expect(counts).toEqual([0, 1, 2, 2])
  vi.mocked(onNetworkChange).mock.lastCall![0](true)
  expect(countRequests()).toBe(3)
})
