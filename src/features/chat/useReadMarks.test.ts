import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { readNotice } from '@/api/notices'
import { useAppStore } from '@/session/store'
import { createRoom, addToTimeline } from './room'
import { readRoomOptions } from './roomOptions'
import { useReadMarks } from './useReadMarks'

vi.mock('@/api/notices', () => ({ readNotice: vi.fn(async () => {}) }))
vi.mock('@/realtime/noticeCounts', () => ({ noticeCountRefresher: { refreshAfterRead: vi.fn() } }))
vi.mock('@/realtime/push', () => ({ pushFacade: { clearConversationNotification: vi.fn() } }))

beforeEach(() => { vi.useFakeTimers() })
afterEach(() => { vi.useRealTimers() })

test('marks many messages with few requests, and the last ones when the user leaves', async () => {
  setActivePinia(createPinia())
  useAppStore().SETUID(7)
  const connection = { isOpen: () => true, send: () => true, flush: async () => true, connect: () => {}, reconnect: () => {}, loadPage: async () => [] }
  const room = createRoom(readRoomOptions({ isGroup: '1', groupId: '12' }), { id: 7, name: '', avatar: '' }, connection)
  room.historyState = 'loaded'
  const scope = effectScope()
  scope.run(() => useReadMarks(room))
  for (let id = 1; id < 30; id++) {
    addToTimeline(room, [{ log_id: id, uid: 8, msn: '好', msn_type: 1, group_id: 12 }])
    await vi.advanceTimersByTimeAsync(100)
  }
  expect(readNotice).toHaveBeenCalledTimes(3) // once a second

  room.visible = false
  expect(readNotice).toHaveBeenCalledTimes(4)
  await vi.advanceTimersByTimeAsync(5000)
  expect(readNotice).toHaveBeenCalledTimes(4)
  scope.stop()
})
