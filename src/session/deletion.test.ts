import { expect, test, vi } from 'vitest'
import { createDeletion, isRefused } from './deletion'

vi.mock('@/platform/network', () => ({ isOnline: async () => true }))

const refused = { status: 400, message: '内容不存在或已删除' }

test.each([
  ['succeeds', undefined, true, true],
  ['succeeds, but the reply is lost', '请求失败', true, true],
  ['is refused because another user has deleted the record', refused, true, true],
  ['is refused', refused, false, refused],
  ['never arrives', '请求失败', false, '请求失败'],
])('a deletion %s', async (_, failure, isGone, result) => {
  vi.useFakeTimers()
  const deletion = createDeletion('post', {
    remove: async () => {
      if (failure) throw failure
    },
    isGone: async () => isGone,
  })
  const settled = deletion.run(5).catch((error: unknown) => error)
  await vi.runAllTimersAsync()
  expect(await settled).toEqual(result)
})

test.each([
  [refused, true],
  [{ status: 0, message: '订单已关闭' }, true],
  [{ status: 400, message: '系统繁忙，请稍后重试' }, undefined],
  [{ status: 410000, message: '登录已失效', redirectToLogin: true }, undefined],
])('a record counts as gone after the refusal %j: %s', async (error, isGone) => {
  expect(await isRefused(Promise.reject(error)).catch(() => undefined)).toBe(isGone)
})
