import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { getChatKey } from '@/domain/messages/chat'
import { getLostMessages, loadUnsentContent } from '@/domain/messages/unsent'
import { useAppStore } from '@/session/store'
import { clearStoredData } from '@/session/userStorage'
import { enterConversation, saveUnsent, leaveConversation } from './conversation'
import { readRoomOptions } from './roomOptions'

const history: object[] = []
vi.mock('./chatConnection', async () => {
  const { silentConnection } = await import('./createTestRoom')
  return { serverConnection: { ...silentConnection, loadPage: async () => history } }
})

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  useAppStore().SETUID(7)
  history.length = 0
})
afterEach(() => {
  vi.useRealTimers()
})

const options = readRoomOptions({ uuid: '42' })

/** Milliseconds after which a message without an echo is marked as undelivered, and the conversation has ended. */
const WAIT_FOR_ECHO = 45_000

/** As an expired login does, this keeps the stored data. */
const expireLogin = () => useAppStore().LOGOUT()

function signOut() {
  clearStoredData()
  useAppStore().LOGOUT()
}

/** Sends a message and leaves the room at once. */
function sendAndLeave(content: string) {
  const page = Symbol('page')
  const conversation = enterConversation(options, page)
  conversation.outbox.send({ type: 1 /* text */, content })
  leaveConversation(conversation, page)
}

test('a message that is lost after the user has left is listed as unsent, and shown on return', async () => {
  sendAndLeave('两台都要')
  expect(getLostMessages().size).toBe(0)
  await vi.advanceTimersByTimeAsync(WAIT_FOR_ECHO)
  expect([...getLostMessages()]).toMatchObject([[getChatKey(options.chat), { content: '两台都要' }]])
  expect(enterConversation(options, Symbol('page')).room.timeline.entries).toMatchObject([
    { content: '两台都要', undelivered: true },
  ])
})

test("a message that has arrived isn't listed as unsent", async () => {
  sendAndLeave('明天发货')
  history.push({ log_id: 900, uuid: 42, msn: '明天发货', msn_type: 1 })
  await vi.advanceTimersByTimeAsync(WAIT_FOR_ECHO)
  expect([...getLostMessages().values()].map(({ content }) => content)).not.toContain('明天发货')
})

test('stores the draft while the user is typing, until it is sent', async () => {
  const { room, composer, outbox } = enterConversation(readRoomOptions({ uuid: '43' }), Symbol('page'))
  composer.text = '含税多少'
  await vi.advanceTimersByTimeAsync(2000)
  // `copies` are sent messages without an echo.
  expect(loadUnsentContent(room.chat)).toMatchObject({ draft: { content: '含税多少' }, copies: [] })
  outbox.send({ type: 1, content: composer.text })
  composer.text = ''
  await nextTick()
  expect(loadUnsentContent(room.chat)).toMatchObject({ draft: undefined, copies: [{ content: '含税多少' }] })
})

test('restores the draft after an expired login, but not after signing out', () => {
  const store = useAppStore()
  const signIn = (token: string) => {
    store.UPDATE_LOGIN(token)
    store.SETUID(7)
    return enterConversation(options, Symbol('page'))
  }
  const conversation = signIn('one')
  conversation.composer.text = '两台，含税'
  expireLogin()
  saveUnsent(conversation)
  expect(signIn('two').composer.text).toBe('两台，含税')
  signOut()
  saveUnsent(conversation) // changes nothing, because the data belongs to nobody now
  expect(signIn('three').composer.text).toBe('')
})
