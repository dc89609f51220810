// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { feedback, modals } from './feedback'
import { callPhone } from './phoneCall'

const assign = vi.fn()
const writeClipboard = vi.fn(async () => {})

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('location', { assign })
  vi.stubGlobal('orvappClipboard', { write: writeClipboard })
  vi.stubGlobal('orvaneDevice', { platform: 'android' })
  assign.mockClear()
})

test('a phone dials the number without blanks, and shows a toast if there is none', () => {
  callPhone(' 138 0013 8000 ')
  expect(assign.mock.calls).toEqual([['tel:13800138000']])
  callPhone(' ')
  expect(assign).toHaveBeenCalledTimes(1)
  expect(feedback.toast?.title).toBe('暂无可用联系电话')
})

test.each([
  ['offers nothing else when the dialler opens', () => window.dispatchEvent(new Event('blur')), 0],
  ['offers to copy the number when no dialler opens', () => {}, 1],
])('%s', async (_, simulateDialler, dialogCount) => {
  callPhone('138 0013 8000')
  simulateDialler()
  await vi.advanceTimersByTimeAsync(2000)
  expect(modals.map(({ options }) => options.title)).toEqual(Array(dialogCount).fill('拨号失败'))
  modals[0]?.answer({ confirm: false, text: '' })
})

test('a desktop browser offers to copy the number', async () => {
  vi.stubGlobal('orvaneDevice', undefined)
  vi.stubGlobal('navigator', { userAgent: 'Windows NT 10.0' })
  callPhone('400 123')
  expect(assign).not.toHaveBeenCalled()
  modals[0]!.answer({ confirm: true, text: '' })
  await vi.waitFor(() => expect(feedback.toast?.title).toBe('号码已复制'))
  expect(writeClipboard).toHaveBeenCalledWith({ text: '400123' })
})
