import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/platform/events'
import type { openSocket, SocketListeners } from '@/platform/socket'
import { setAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { followLogin } from './followLogin'
import { ChatSocketClient } from './socket'

interface Line extends SocketListeners {
  url: string
  sent: string[]
  /** The client has closed the connection. */
  dropped: boolean
}

const HUNG_UP = { code: 1006, reason: '' }

function createPhone() {
  const lines: Line[] = []
  let tell: (online: boolean) => void = () => {}
  const phone = {
    lines,
    get line() { return lines.at(-1)! },
    refuses: false,
    isOnline: vi.fn(async () => true),
    openSocket(url: string, listeners: SocketListeners) {
      if (phone.refuses) throw new Error('refused')
      const line: Line = { url, ...listeners, sent: [], dropped: false }
      lines.push(line)
      return {
        send: (text: string) => { line.sent.push(text) },
        close: () => { line.dropped = true },
      } satisfies ReturnType<typeof openSocket>
    },
    onNetworkChange(listener: typeof tell) {
      tell = listener
      return () => { tell = () => {} }
    },
    goOnline: (online: boolean) => tell(online),
  }
  return phone
}

let phone: ReturnType<typeof createPhone>
let client: ChatSocketClient
const heard: string[] = []
const cleanUp: (() => void)[] = []

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  setActivePinia(createPinia())
  setAppPrivacyConsent(true)
  useAppStore().UPDATE_LOGIN('first')
  phone = createPhone()
  client = new ChatSocketClient(phone)
  heard.length = 0
  for (const name of ['socket_open', 'socket_close', 'socket_error', 'chat_unread'] as const) {
    cleanUp.push(onAppEvent(name, () => heard.push(name)))
  }
})

afterEach(() => {
  client.close()
  for (const undo of cleanUp.splice(0)) undo()
  vi.useRealTimers()
})

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

async function connected() {
  const opened = client.connect()
  phone.line.open()
  expect(await opened).toBe(true)
}

test('all who ask share one attempt', async () => {
  const first = client.connect()
  expect(client.connect()).toBe(first)
  expect(client).toMatchObject({ isConnecting: true, isConnected: false })
  expect(phone.line.url).toMatch(/\?type=user&token=first$/)
  phone.line.open()
  expect(await first).toBe(true)
  expect(client).toMatchObject({ isConnecting: false, isConnected: true })
  expect(await client.connect()).toBe(true)
  expect(phone.lines).toHaveLength(1)
  expect(heard).toEqual(['socket_open'])
})

test.each([
  ['nobody is signed in', () => useAppStore().LOGOUT()],
  ['the consent is withdrawn', () => setAppPrivacyConsent(false)],
])('while %s, nothing is opened', async (_, happen) => {
  happen()
  expect({ connected: await client.connect(), reconnected: client.reconnect(), woken: await client.onAppShow() }).toEqual({ connected: false, reconnected: false, woken: false })
  expect(phone.lines).toEqual([])
})

test('attempts begin 1.2 s apart', async () => {
  await connected()
  phone.line.close(HUNG_UP)
  await wait(500)
  expect(await client.connect()).toBe(false)
  expect(await client.connect()).toBe(false)
  await wait(699)
  expect(phone.lines).toHaveLength(1)
  await wait(1)
  expect(phone.lines).toHaveLength(2)
  await wait(5000)
  expect(phone.lines).toHaveLength(2)
})

test('comes back after 1, 2, 4 … 30 s, and at once again after it was open', async () => {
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
  phone.line.open()
  await wait(60_000 - 1)
  phone.line.close(HUNG_UP)
  await wait(1000)
  expect(phone.lines).toHaveLength(2)
})

test('gives up an attempt that doesn’t open, and a line that says nothing', async () => {
  const errors: unknown[] = []
  cleanUp.push(onAppEvent('socket_error', error => errors.push(error)))
  const opened = client.connect()
  await wait(15_000)
  expect(await opened).toBe(false)
  expect(phone.line.dropped).toBe(true)

  await wait(1000)
  phone.line.open()
  await wait(59_999)
  expect(phone.line.sent).toEqual(['{"type":"ping","data":{}}', '{"type":"ping","data":{}}'])
  await wait(1)
  expect(phone.line.dropped).toBe(true)
  expect(errors.map(String)).toEqual(['Error: WebSocket 连接超过 15000ms 未打开', 'Error: WebSocket 心跳响应超时'])

  await wait(1000)
  const { line } = phone
  line.open()
  for (let second = 0; second < 200; second += 10) {
    line.message('{"type":"ping"}')
    await wait(10_000)
  }
  expect(line.dropped).toBe(false)
  expect(client.isConnected).toBe(true)
})

test('knows when the server has taken all that was sent', async () => {
  expect(await client.flush()).toBe(false)
  await connected()
  const settled = vi.fn()
  void client.flush().then(settled)
  phone.line.message('{"type":"ping"}') // the response to an earlier ping
  await wait(1000)
  expect(settled).not.toHaveBeenCalled()
  phone.line.message('{"type":"ping"}')
  await wait(0)
  expect(settled).toHaveBeenCalledWith(true)
})

test('sends what it can, and says when it can’t', async () => {
  expect(client.send({ type: 'chat_start' })).toBe(false)
  await connected()
  expect(client.send({ type: 'chat_start', data: { mer_id: 3 } })).toBe(true)
  expect(phone.line.sent).toEqual(['{"type":"chat_start","data":{"mer_id":3}}'])

  vi.spyOn(console, 'error').mockReturnValue()
  phone.line.sent.push = () => { throw new Error('closing') }
  expect(client.send({ type: 'chat_end' })).toBe(false)
  expect(client.isConnected).toBe(false)
  expect(heard).toEqual(['socket_open', 'socket_error'])
})

test('closing ends an attempt without a word, and nothing comes back', async () => {
  const opened = client.connect()
  client.close()
  expect(await opened).toBe(false)
  phone.line.open()
  phone.line.close(HUNG_UP)
  await wait(60_000)
  expect(phone.lines.map(({ dropped }) => dropped)).toEqual([true])
  expect(heard).toEqual([])
})

test('a line that was left in the background is replaced', async () => {
  await connected()
  client.onAppHide()
  await wait(3_600_000)
  expect(phone.lines).toHaveLength(1)
  expect(await client.connect()).toBe(false)
  expect(await client.onAppShow()).toBe(true)
  await wait(300)
  expect(phone.lines).toHaveLength(2)
  phone.line.open()
  expect(await client.onAppShow({ connect: false })).toBe(false)
  expect(client.isConnected).toBe(true)
})

test('a late answer about the network changes nothing', async () => {
  client.bindNetworkStatusListener()
  await connected()
  let answer = (_online: boolean) => {}
  phone.isOnline.mockReturnValueOnce(new Promise((resolve) => { answer = resolve }))
  client.onAppHide()
  const shown = client.onAppShow()
  client.close()
  answer(true)
  expect(await shown).toBe(false)
  await wait(10_000)
  expect(phone.lines).toHaveLength(1)
})

test('follows the network', async () => {
  client.bindNetworkStatusListener()
  await connected()
  phone.goOnline(true)
  expect(phone.line.dropped).toBe(false)
  phone.goOnline(false)
  expect(phone.line.dropped).toBe(true)
  await wait(60_000)
  expect(phone.lines).toHaveLength(1)
  expect(heard).toEqual(['socket_open'])
  phone.goOnline(true)
  await wait(300)
  expect(phone.lines).toHaveLength(2)

  phone.goOnline(false)
  client.unbindNetworkStatusListener()
  void client.connect()
  await wait(1200)
  expect(phone.lines).toHaveLength(3)
})

test('connects for who signs in, and closes for who signs out', async () => {
  cleanUp.push(followLogin(client))
  const store = useAppStore()
  await connected()

  store.LOGIN({ token: 'first' })
  await wait(2000)
  expect(phone.lines).toHaveLength(1)

  store.LOGIN({ token: 'second' })
  phone.line.message('{"type":"chat_unread"}')
  expect(heard).toEqual(['socket_open'])
  await wait(2000)
  expect(phone.lines.map(line => line.dropped)).toEqual([true, false])
  expect(phone.line.url).toMatch(/token=second$/)

  store.LOGOUT()
  store.LOGIN({ token: 'third' })
  store.LOGOUT()
  await wait(2000)
  expect(phone.lines.map(line => line.dropped)).toEqual([true, true])

  setAppPrivacyConsent(false)
  store.LOGIN({ token: 'fourth' })
  await wait(2000)
  expect(phone.lines).toHaveLength(2)
})

/** Random numbers that are the same for the same seed. */
function dice(seed: number) {
  let state = seed
  return (sides: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % sides
  }
}

test.each(Array.from({ length: 100 }, (_, seed) => seed + 1))('whatever happens, one line remains and no message is heard twice (%i)', async (seed) => {
  const roll = dice(seed)
  const store = useAppStore()
  const messages: unknown[] = []
  cleanUp.push(followLogin(client), onAppEvent('reply', ({ number }) => messages.push(number)))
  client.bindNetworkStatusListener()
  void client.connect()

  let number = 0
  const hungUp = new Set<Line>()
  const living = () => phone.lines.filter(line => !line.dropped && !hungUp.has(line))
  const anyLine = () => phone.lines[roll(phone.lines.length)]!
  const pass = async (ms: number) => {
    vi.advanceTimersByTime(ms)
    for (let turn = 0; turn < 10; turn += 1) await Promise.resolve()
  }
  const happenings = [
    () => anyLine().open(),
    () => phone.line.open(),
    () => anyLine().error(new Error('cut')),
    () => {
      const line = anyLine()
      hungUp.add(line)
      line.close(HUNG_UP)
    },
    () => {
      number += 1
      for (const line of phone.lines) line.message(`{"type":"reply","data":{"number":${number}}}`)
    },
    () => phone.goOnline(roll(2) === 0),
    () => client.onAppHide(),
    () => {
      const answer = [roll(3000), roll(4) > 0] as const
      phone.isOnline.mockImplementationOnce(() => new Promise(resolve => setTimeout(resolve, ...answer)))
      void client.onAppShow()
    },
    () => store.LOGIN({ token: `login ${roll(3)}` }),
    () => { phone.refuses = roll(3) === 0 },
    () => void client.connect(),
  ]
  for (let step = 0; step < 100; step += 1) {
    happenings[roll(happenings.length)]!()
    expect(living().length).toBeLessThan(2)
    await pass(roll(5) ? roll(700) : roll(40_000))
  }

  phone.refuses = false
  phone.goOnline(true)
  void client.onAppShow()
  for (let second = 0; second < 35; second += 1) {
    await pass(1000)
    if (client.isConnecting) phone.line.open()
  }
  expect(client.isConnected).toBe(true)
  expect(living()).toEqual([phone.line])
  expect(phone.line.url).toContain(`token=${store.token}`)
  expect(new Set(messages).size).toBe(messages.length)
})
