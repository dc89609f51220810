import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createQuickReply, getUserQuickReplyList } from '@/api/chats'
import { newReplyCall } from './quickReplies'

vi.mock('@/api/chats')
vi.mock('@/platform/network', () => ({ isOnline: async () => true }))

test("looks for a new quick reply when the server's answer is lost, and ignores an older one with the same text", async () => {
  setActivePinia(createPinia())
  vi.useFakeTimers()
  const reply = { content: '现货', sort: 100, status: 1 }
  // Some servers send replies without an id.
  const list: { content: string; reply_id?: number }[] = [{ ...reply, reply_id: 1 }, { content: '没有编号' }]
  vi.mocked(getUserQuickReplyList).mockImplementation(async () => ({
    status: 200,
    data: { list: [...list], count: list.length },
  }))
  vi.mocked(createQuickReply).mockRejectedValueOnce('请求失败')
  const outcome = newReplyCall.run(reply).then(
    () => 'created',
    () => 'not created',
  )
  await vi.runAllTimersAsync()
  expect(await outcome).toBe('not created')

  vi.mocked(createQuickReply).mockImplementationOnce(async () => {
    list.push({ ...reply, reply_id: 2 })
    throw '请求失败'
  })
  expect(await newReplyCall.run(reply)).toEqual({})
})
