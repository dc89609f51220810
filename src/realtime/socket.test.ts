import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/platform/events'
import type { openSocket, SocketListeners } from '@/platform/socket'
import { setAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { ChatSocketClient } from './socket'
import { syncSocketWithLogin } from './syncSocketWithLogin'

interface FakeSocket extends SocketListeners {
  url: string
  sent: string[]
  /** The client has closed the connection. */
  dropped: boolean
  /** The server has closed the connection. */
  isClosed?: boolean
}

const CONNECTION_LOST = { code: 1006, reason: '' }

/** Milliseconds until `reconnect` tries to open the new connection. */
const RECONNECT_DELAY = 300

function createPhone() {
  const sockets: FakeSocket[] = []
  let reportNetwork: (online: boolean) => void = () => {}
  const phone = {
    sockets,
    get socket() {
      return sockets.at(-1)!
    },
    /** Each attempt to open a socket fails at once. */
    refuses: false,
    isOnline: vi.fn(async () => true),
    openSocket(url: string, listeners: SocketListeners) {
      if (phone.refuses) throw new Error('refused')
      const socket: FakeSocket = { url, ...listeners, sent: [], dropped: false }
      sockets.push(socket)
      return {
        send: (text: string) => {
          socket.sent.push(text)
        },
        close: () => {
          socket.dropped = true
        },
      } satisfies ReturnType<typeof openSocket>
    },
    onNetworkChange(listener: typeof reportNetwork) {
      reportNetwork = listener
      return () => {
        reportNetwork = () => {}
      }
    },
    setOnline: (online: boolean) => reportNetwork(online),
  }
  return phone
}

let phone: ReturnType<typeof createPhone>
let client: ChatSocketClient
const events: string[] = []
const cleanUp: (() => void)[] = []

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  setActivePinia(createPinia())
  setAppPrivacyConsent(true)
  useAppStore().UPDATE_LOGIN('first')
  phone = createPhone()
  client = new ChatSocketClient(phone)
  events.length = 0
  for (const name of ['socket_open', 'socket_close', 'socket_error', 'chat_unread'] as const) {
    cleanUp.push(onAppEvent(name, () => events.push(name)))
  }
})

afterEach(() => {
  client.close()
  for (const undo of cleanUp.splice(0)) undo()
  vi.useRealTimers()
})

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

async function openConnection() {
  const opened = client.connect()
  phone.socket.open()
  expect(await opened).toBe(true)
}

test('all calls of `connect` share one attempt', async () => {
  const first = client.connect()
  expect(client.connect()).toBe(first)
  expect(client).toMatchObject({ isConnecting: true, isConnected: false })
  expect(phone.socket.url).toMatch(/\?type=user&token=first$/)
  phone.socket.open()
  expect(await first).toBe(true)
  expect(client).toMatchObject({ isConnecting: false, isConnected: true })
  expect(await client.connect()).toBe(true)
  expect(phone.sockets).toHaveLength(1)
  expect(events).toEqual(['socket_open'])
})

test.each([
  ['nobody is signed in', () => useAppStore().LOGOUT()],
  ['the consent is withdrawn', () => setAppPrivacyConsent(false)],
])("doesn't connect while %s", async (_, simulate) => {
  simulate()
  const results = {
    connect: await client.connect(),
    reconnect: client.reconnect(),
    onAppShow: await client.onAppShow(),
  }
  expect(results).toEqual({ connect: false, reconnect: false, onAppShow: false })
  expect(phone.sockets).toEqual([])
})

test('waits 1.2 s between the starts of two attempts', async () => {
  await openConnection()
  phone.socket.close(CONNECTION_LOST)
  await wait(500)
  expect(await client.connect()).toBe(false)
  expect(await client.connect()).toBe(false)
  await wait(699)
  expect(phone.sockets).toHaveLength(1)
  await wait(1)
  expect(phone.sockets).toHaveLength(2)
  await wait(5000)
  expect(phone.sockets).toHaveLength(2)
})

test('reconnects after 1, 2, 4 … 30 s, and after 1 s again once it was open', async () => {
  phone.refuses = true
  const failures: number[] = []
  const start = Date.now()
  cleanUp.push(onAppEvent('socket_error', () => failures.push((Date.now() - start) / 1000)))
  void client.connect()
  await wait(100_000)
  // The minimum time between attempts delays the second one a little.
  expect(failures).toEqual([0, 1.2, 3.2, 7.2, 15.2, 31.2, 61.2, 91.2])

  phone.refuses = false
  await wait(30_000)
  phone.socket.open()
  await wait(60_000 - 1) // a little longer, and the connection would count as lost, because it gets no messages
  phone.socket.close(CONNECTION_LOST)
  await wait(1000)
  expect(phone.sockets).toHaveLength(2)
})

test('a server that accepts and closes at once is asked ever less often, and screens reload only once it replies', async () => {
  await openConnection()
  for (let second = 0; second < 40; second += 1) {
    const { socket } = phone
    if (!socket.isClosed) {
      socket.open()
      socket.isClosed = true
      socket.close(CONNECTION_LOST)
    }
    await wait(1000)
  }
  expect(phone.sockets).toHaveLength(6)
  expect(events.filter(name => name === 'socket_open')).toHaveLength(1)

  await wait(30_000)
  phone.socket.open()
  expect(client.isConnected).toBe(false)
  phone.socket.message('{"type":"chat_unread"}')
  expect(client.isConnected).toBe(true)
  expect(events.slice(-2)).toEqual(['socket_open', 'chat_unread']) // screens first note what they may have missed

  await wait(3000) // the connection has proved itself
  phone.socket.close(CONNECTION_LOST)
  await wait(1000)
  phone.socket.open()
  expect(client.isConnected).toBe(true)
})

test("a line that breaks every few seconds doesn't make the user wait ever longer", async () => {
  await openConnection()
  for (let breaks = 1; breaks <= 10; breaks += 1) {
    await wait(breaks % 3 ? 4000 : 1000)
    phone.refuses = true
    phone.socket.close(CONNECTION_LOST)
    await wait(3000)
    phone.refuses = false
    await wait(4000)
    expect(phone.sockets).toHaveLength(1 + breaks)
    phone.socket.open()
  }
})

test('gives up a connection that doesn’t open, and one without any messages', async () => {
  const errors: unknown[] = []
  cleanUp.push(onAppEvent('socket_error', error => errors.push(error)))
  const opened = client.connect()
  await wait(15_000)
  expect(await opened).toBe(false)
  expect(phone.socket.dropped).toBe(true)

  await wait(1000)
  phone.socket.open()
  await wait(59_999) // pings go out after 20 s and 40 s; at 60 s, the connection counts as lost
  expect(phone.socket.sent).toEqual(['{"type":"ping","data":{}}', '{"type":"ping","data":{}}'])
  await wait(1)
  expect(phone.socket.dropped).toBe(true)
  expect(errors.map(String)).toEqual(['Error: WebSocket 连接超过 15000ms 未打开', 'Error: WebSocket 心跳响应超时'])

  await wait(1000)
  const { socket } = phone
  socket.open()
  for (let second = 0; second < 200; second += 10) {
    socket.message('{"type":"ping"}')
    await wait(10_000)
  }
  expect(socket.dropped).toBe(false)
  expect(client.isConnected).toBe(true)
})

test('`flush` resolves when the server has received all frames', async () => {
  expect(await client.flush()).toBe(false)
  await openConnection()
  const settled = vi.fn()
  void client.flush().then(settled)
  phone.socket.message('{"type":"ping"}') // may be the reply to an earlier ping, so `flush` sends a second one
  await wait(1000)
  expect(settled).not.toHaveBeenCalled()
  phone.socket.message('{"type":"ping"}')
  await wait(0)
  expect(settled).toHaveBeenCalledWith(true)
})

test('`send` returns whether the frame was sent, and a failure ends the connection', async () => {
  expect(client.send({ type: 'chat_start' })).toBe(false)
  await openConnection()
  expect(client.send({ type: 'chat_start', data: { mer_id: 3 } })).toBe(true)
  expect(phone.socket.sent).toEqual(['{"type":"chat_start","data":{"mer_id":3}}'])

  vi.spyOn(console, 'error').mockReturnValue()
  phone.socket.sent.push = () => {
    throw new Error('closing')
  }
  expect(client.send({ type: 'chat_end' })).toBe(false)
  expect(client.isConnected).toBe(false)
  expect(events).toEqual(['socket_open', 'socket_error'])
})

test('`close` ends an attempt without an event, and nothing reconnects', async () => {
  const opened = client.connect()
  client.close()
  expect(await opened).toBe(false)
  phone.socket.open()
  phone.socket.close(CONNECTION_LOST)
  await wait(60_000)
  expect(phone.sockets.map(({ dropped }) => dropped)).toEqual([true])
  expect(events).toEqual([])
})

test('replaces a connection that was left in the background', async () => {
  await openConnection()
  client.onAppHide()
  await wait(3_600_000)
  expect(phone.sockets).toHaveLength(1)
  expect(await client.connect()).toBe(false) // nothing connects in the background
  expect(await client.onAppShow()).toBe(true)
  await wait(RECONNECT_DELAY)
  expect(phone.sockets).toHaveLength(2)
  phone.socket.open()
  expect(await client.onAppShow({ connect: false })).toBe(false) // leaves the connection as it is
  expect(client.isConnected).toBe(true)
})

test('after `close`, ignores the result of an earlier network query', async () => {
  client.bindNetworkStatusListener()
  await openConnection()
  let resolveQuery = (_online: boolean) => {}
  phone.isOnline.mockReturnValueOnce(
    new Promise(resolve => {
      resolveQuery = resolve
    }),
  )
  client.onAppHide()
  const shown = client.onAppShow()
  client.close()
  resolveQuery(true)
  expect(await shown).toBe(false)
  await wait(10_000)
  expect(phone.sockets).toHaveLength(1)
})

test('closes while offline, and reconnects when the network is back', async () => {
  client.bindNetworkStatusListener()
  await openConnection()
  phone.setOnline(true)
  expect(phone.socket.dropped).toBe(false)
  phone.setOnline(false)
  expect(phone.socket.dropped).toBe(true)
  await wait(60_000)
  expect(phone.sockets).toHaveLength(1)
  expect(events).toEqual(['socket_open'])
  phone.setOnline(true)
  await wait(RECONNECT_DELAY)
  expect(phone.sockets).toHaveLength(2)

  phone.setOnline(false)
  client.unbindNetworkStatusListener() // without the listener, the app tries to connect, whatever was reported last
  void client.connect()
  await wait(1200)
  expect(phone.sockets).toHaveLength(3)
})

test('connects after a login, but not without consent, and closes after a logout', async () => {
  cleanUp.push(syncSocketWithLogin(client))
  const store = useAppStore()
  await openConnection()

  store.LOGIN({ token: 'first' }) // the current login again
  await wait(2000)
  expect(phone.sockets).toHaveLength(1)

  store.LOGIN({ token: 'second' })
  phone.socket.message('{"type":"chat_unread"}') // for the previous login, so it is ignored
  expect(events).toEqual(['socket_open'])
  await wait(2000)
  expect(phone.sockets.map(socket => socket.dropped)).toEqual([true, false])
  expect(phone.socket.url).toMatch(/token=second$/)

  store.LOGOUT()
  store.LOGIN({ token: 'third' })
  store.LOGOUT()
  await wait(2000)
  expect(phone.sockets.map(socket => socket.dropped)).toEqual([true, true])

  setAppPrivacyConsent(false)
  store.LOGIN({ token: 'fourth' })
  await wait(2000)
  expect(phone.sockets).toHaveLength(2)
})

/** Random numbers that are the same for the same seed. */
function createRandom(seed: number) {
  let state = seed
  return (max: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % max
  }
}

test.each(Array.from({ length: 100 }, (_, seed) => seed + 1))(
  'after random events, one connection is open, and each message was emitted once (%i)',
  async seed => {
    const random = createRandom(seed)
    const store = useAppStore()
    const messages: unknown[] = []
    cleanUp.push(
      syncSocketWithLogin(client),
      onAppEvent('reply', ({ number }) => messages.push(number)),
    )
    client.bindNetworkStatusListener()
    void client.connect()

    let number = 0
    const lostSockets = new Set<FakeSocket>()
    const getOpenSockets = () => phone.sockets.filter(socket => !socket.dropped && !lostSockets.has(socket))
    const anySocket = () => phone.sockets[random(phone.sockets.length)]!
    /** Faster than `wait`, which would take too long for so many steps. */
    const passTime = async (ms: number) => {
      vi.advanceTimersByTime(ms)
      for (let index = 0; index < 10; index += 1) await Promise.resolve() // lets promises settle
    }
    const randomEvents = [
      () => anySocket().open(),
      () => phone.socket.open(),
      () => anySocket().error(new Error('cut')),
      () => {
        const socket = anySocket()
        lostSockets.add(socket)
        socket.close(CONNECTION_LOST)
      },
      () => {
        number += 1
        for (const socket of phone.sockets) socket.message(`{"type":"reply","data":{"number":${number}}}`)
      },
      () => phone.setOnline(random(2) === 0),
      () => client.onAppHide(),
      () => {
        const delayAndAnswer = [random(3000), random(4) > 0] as const
        phone.isOnline.mockImplementationOnce(() => new Promise(resolve => setTimeout(resolve, ...delayAndAnswer)))
        void client.onAppShow()
      },
      () => store.LOGIN({ token: `login ${random(3)}` }),
      () => {
        phone.refuses = random(3) === 0
      },
      () => void client.connect(),
    ]
    for (let step = 0; step < 100; step += 1) {
      randomEvents[random(randomEvents.length)]!()
      expect(getOpenSockets().length).toBeLessThan(2)
      await passTime(random(5) ? random(700) : random(40_000))
    }

    phone.refuses = false
    phone.setOnline(true)
    void client.onAppShow()
    // The longest delay between two attempts is 30 s.
    for (let second = 0; second < 35; second += 1) {
      await passTime(1000)
      if (client.isConnecting) phone.socket.open()
    }
    expect(client.isConnected).toBe(true)
    expect(getOpenSockets()).toEqual([phone.socket])
    expect(phone.socket.url).toContain(`token=${store.token}`)
    expect(new Set(messages).size).toBe(messages.length)
  },
)
