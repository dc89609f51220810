import { expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { Ref } from 'vue'
import { emitAppEvent } from '@/platform/events'
import { createRoom } from './room'
import { readRoomOptions } from './roomOptions'
import { useSession } from './useSession'

const appInFront = vi.hoisted(() => ({ value: undefined as unknown as Ref<boolean> }))
vi.mock('@/platform/lifecycle', async () => {
  const { ref } = await import('vue')
  return { appInFront: appInFront.value = ref(true) }
})

const line = { isOpen: () => true, send: vi.fn((_frame: object) => true), flush: async () => true, connect: () => {}, renew: () => {}, loadPage: async () => [] }

function open(query: Record<string, string>) {
  const room = createRoom(readRoomOptions(query), { id: 7, name: '', avatar: '' }, line)
  const scope = effectScope()
  scope.run(() => useSession(room))
  return { room, scope }
}

const frame = (moment: 'start' | 'end', uuid: number, more = {}) => ({ type: `user_chat_${moment}`, data: { uuid, ...more } })
const sent = () => line.send.mock.calls.splice(0).map(([first]) => first)

test('the server hears who looks at a private chat, on every line, and once where they came from', () => {
  line.send.mockReturnValueOnce(false)
  const { scope } = open({ uuid: '42', chat_source: 'group_profile', source_group_id: '9' })
  emitAppEvent('socket_open')
  emitAppEvent('socket_open')
  scope.stop()
  const chat_source = { type: 'group_profile', group_id: 9 }
  expect(sent()).toEqual([frame('start', 42, { chat_source }), frame('start', 42, { chat_source }), frame('start', 42), frame('end', 42)])
})

test('of several open conversations the person looks at one', async () => {
  const lower = open({ uuid: '42' })
  const upper = open({ uuid: '43' })
  lower.room.visible = false
  await nextTick()
  emitAppEvent('socket_open')
  expect(sent()).toEqual([frame('start', 42), frame('end', 42), frame('start', 43), frame('start', 43)])

  upper.scope.stop()
  lower.room.visible = true
  await nextTick()
  lower.scope.stop()
  expect(sent()).toEqual([frame('end', 43), frame('start', 42), frame('end', 42)])
})

test('nobody looks at a conversation while the app is behind another one', async () => {
  const { room, scope } = open({ uuid: '42' })
  for (const inFront of [false, true]) {
    appInFront.value.value = room.visible = inFront
    await nextTick()
  }
  scope.stop()
  expect(sent()).toEqual([frame('start', 42), frame('end', 42), frame('start', 42), frame('end', 42)])
})
