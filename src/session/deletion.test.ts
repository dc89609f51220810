import { expect, test, vi } from 'vitest'
import { createDeletion } from './deletion'

vi.mock('@/platform/network', () => ({ isOnline: async () => true }))

const refused = { status: 400, message: '内容不存在或已删除' }

test.each([
  ['deleted', undefined, true, true],
  ['deleted, with the answer lost', '请求失败', true, true],
  ['deleted by somebody faster', refused, true, true],
  ['refused', refused, false, refused],
  ['never arrived', '请求失败', false, '请求失败'],
])('%s', async (_, failure, isGone, ended) => {
  vi.useFakeTimers()
  const deletion = createDeletion('post', { remove: async () => { if (failure) throw failure }, isGone: async () => isGone })
  const end = deletion.run(5).catch((error: unknown) => error)
  await vi.runAllTimersAsync()
  expect(await end).toEqual(ended)
})
