import { expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { emitAppEvent } from '@/platform/events'
import { createTestRoom } from './createTestRoom'
import { usePresence } from './usePresence'

const send = vi.fn((_frame: object) => true)

function open(query: Record<string, string>) {
  const room = createTestRoom(query, { send })
  const scope = effectScope()
  scope.run(() => usePresence(room))
  return { room, scope }
}

const frame = (moment: 'start' | 'end', uuid: number, source = {}) => ({
  type: `user_chat_${moment}`,
  data: { uuid, ...source },
})
const takeSentFrames = () => send.mock.calls.splice(0).map(([first]) => first)

test('tells the server after each connect which private chat is visible, and only once from which page it was opened', () => {
  send.mockReturnValueOnce(false) // the first frame isn't sent, so the second names the page again
  const { scope } = open({ uuid: '42', chat_source: 'group_profile', source_group_id: '9' })
  emitAppEvent('socket_open')
  emitAppEvent('socket_open')
  scope.stop()
  const chat_source = { type: 'group_profile', group_id: 9 }
  expect(takeSentFrames()).toEqual([
    frame('start', 42, { chat_source }),
    frame('start', 42, { chat_source }),
    frame('start', 42),
    frame('end', 42),
  ])
})

test('only one of several open conversations counts as visible', async () => {
  const lower = open({ uuid: '42' })
  expect(takeSentFrames()).toEqual([frame('start', 42)])
  const upper = open({ uuid: '43' })
  expect(takeSentFrames()).toEqual([frame('end', 42), frame('start', 43)])
  lower.room.visible = false
  await nextTick()
  expect(takeSentFrames()).toEqual([])
  emitAppEvent('socket_open')
  expect(takeSentFrames()).toEqual([frame('start', 43)])

  upper.scope.stop()
  expect(takeSentFrames()).toEqual([frame('end', 43)])
  lower.room.visible = true
  await nextTick()
  expect(takeSentFrames()).toEqual([frame('start', 42)])
  lower.scope.stop()
  expect(takeSentFrames()).toEqual([frame('end', 42)])
})

test('no conversation counts as visible while a page without a chat covers it, or the app is in the background', () => {
  const { room, scope } = open({ uuid: '42' })
  room.visible = false
  emitAppEvent('socket_open')
  room.visible = true
  scope.stop()
  expect(takeSentFrames()).toEqual([frame('start', 42), frame('end', 42), frame('start', 42), frame('end', 42)])
})
