import { expect, test } from 'vitest'
import type { Chat } from './chat'
import { buildMessageFrame, buildPresenceFrame } from './chatFrames'

// The last column is the frame that opens the conversation. Groups have none.
test.each<[Chat, string, object, string | undefined]>([
  [{ kind: 'group', group_id: 12 }, 'group_chat', { group_id: 12 }, undefined],
  [{ kind: 'private', uuid: 42 }, 'u_user_chat', { uuid: 42 }, 'user_chat_start'],
  [{ kind: 'service', mer_id: '3' }, 'send_chat', { mer_id: '3' }, 'chat_start'],
  [{ kind: 'customer', uid: '7', mer_id: '3' }, 'service_chat', { uid: '7', mer_id: '3' }, 'service_chat_start'],
])('%j has frames of the type %s', (chat, type, ids, start) => {
  expect(buildMessageFrame(chat, { type: 1, content: '好' })).toEqual({
    type,
    data: { ...ids, msn: '好', msn_type: 1 },
  })
  expect(buildPresenceFrame(chat, 'start')).toEqual(start && { type: start, data: ids })
})
