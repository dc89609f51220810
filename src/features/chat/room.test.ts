import { expect, test } from 'vitest'
import { createTestRoom } from './createTestRoom'
import { belongsToRoom } from './room'

test.each([
  [{ service_user_id: '3' }, true],
  [{ service_user_id: 4, uuid: 42 }, false],
  [{ uuid: 42 }, true],
  [{ uuid: 7, user: { uid: 43 } }, false], // from user 43 to this user, 7
])('%j belongs to conversation 3 with user 42: %s', (message, belongs) => {
  const room = createTestRoom({ uuid: '42' })
  room.conversationId = 3
  expect(belongsToRoom(room, message)).toBe(belongs)
})

test.each([{ isGroup: '1', groupId: '12' }, { uuid: '42' }])(
  "an address can't mix another conversation into the chat %j",
  query => {
    const forgedRoom = createTestRoom({ ...query, service_user_id: '3' })
    expect(belongsToRoom(forgedRoom, { service_user_id: 3, uuid: 7, user: { uid: 43 } })).toBe(false)
  },
)
