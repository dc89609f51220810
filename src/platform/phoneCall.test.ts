// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { feedback, modals } from './feedback'
import { callPhone } from './phoneCall'

const assign = vi.fn()
const copied = vi.fn(async () => {})

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('location', { assign })
  vi.stubGlobal('orvappClipboard', { write: copied })
  vi.stubGlobal('orvaneDevice', { platform: 'android' })
  assign.mockClear()
})

test('a phone dials the number without its blanks, and nothing when there is none', () => {
  callPhone(' 138 0013 8000 ')
  expect(assign.mock.calls).toEqual([['tel:13800138000']])
  callPhone(' ')
  expect(assign).toHaveBeenCalledTimes(1)
  expect(feedback.toast?.title).toBe('暂无可用联系电话')
})

test.each([
  ['a dialler that takes the number', () => window.dispatchEvent(new Event('blur')), 0],
  ['a tablet without one, which offers the number to copy', () => {}, 1],
])('%s', async (_, answer, questions) => {
  callPhone('138 0013 8000')
  answer()
  await vi.advanceTimersByTimeAsync(2000)
  expect(modals.map(({ options }) => options.title)).toEqual(Array(questions).fill('拨号失败'))
  modals[0]?.answer({ confirm: false, text: '' })
})

test('a desktop offers the number to copy', async () => {
  vi.stubGlobal('orvaneDevice', undefined)
  vi.stubGlobal('navigator', { userAgent: 'Windows NT 10.0' })
  callPhone('400 123')
  expect(assign).not.toHaveBeenCalled()
  modals[0]!.answer({ confirm: true, text: '' })
  await vi.waitFor(() => expect(feedback.toast?.title).toBe('号码已复制'))
  expect(copied).toHaveBeenCalledWith({ text: '400123' })
})
