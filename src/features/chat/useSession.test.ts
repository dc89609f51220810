import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { emitAppEvent } from '@/platform/events'
import { createRoom } from './room'
import { readRoomOptions } from './roomOptions'
import { useSession } from './useSession'

test('the server hears who looks at a private chat, on every line, and once where they came from', () => {
  const line = { isOpen: () => true, send: vi.fn(() => true), connect: () => {}, loadPage: async () => [] }
  const room = createRoom(readRoomOptions({ uuid: '42', chat_source: 'group_profile', source_group_id: '9' }), { id: 7, name: '', avatar: '' }, line)
  const scope = effectScope()
  line.send.mockReturnValueOnce(false)
  scope.run(() => useSession(room))
  emitAppEvent('socket_open')
  emitAppEvent('socket_open')
  scope.stop()
  const start = (chat_source?: object) => [{ type: 'user_chat_start', data: { uuid: 42, chat_source } }]
  const source = { type: 'group_profile', group_id: 9 }
  expect(line.send.mock.calls).toEqual([start(source), start(source), start(), [{ type: 'user_chat_end', data: { uuid: 42 } }]])
})
