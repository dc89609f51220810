import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Fields } from '@/domain/fields'
import { PICTURE, TEXT, WITHDRAWN } from '@/domain/messages/content'
import type { Draft } from '@/domain/messages/draft'
import { isLocalCopy } from '@/domain/messages/message'
import { emitAppEvent } from '@/platform/events'
import { feedback } from '@/platform/feedback'
import type { ChatConnection } from './chatConnection'
import { useWithdrawMessage } from './menu/useWithdrawMessage'
import { createTestRoom } from './createTestRoom'
import { emptyTimeline, withoutWithdrawn } from './timeline/timeline'
import { useHistory } from './useHistory'
import { useOutbox } from './useOutbox'
import { useTimeline } from './useTimeline'

/**
 * Simulates two users who write while their connections break at random moments: before the server receives a message,
 * or before its echo arrives. Tests the real room state without components. Time is simulated.
 */

/** Simulated milliseconds that pass in one step. */
const STEP = 200
/** Scheduled events, sorted by time. */
let timers: { at: number; run: () => void }[] = []
let now = 0
const openPhones: Phone[] = []

function schedule(time: number, run: () => void) {
  const timer = { at: now + time, run }
  timers.splice(timers.findLastIndex(({ at }) => at <= timer.at) + 1, 0, timer)
  return timer
}

beforeEach(() => {
  timers = []
  vi.stubGlobal('setTimeout', (run: (...args: unknown[]) => void, time = 0, ...args: unknown[]) =>
    schedule(time, () => run(...args)),
  )
  vi.stubGlobal('clearTimeout', (timer: unknown) => {
    timers = timers.filter(other => other !== timer)
  })
})
afterEach(() => {
  for (const { scope } of openPhones.splice(0)) scope.stop()
})

async function passTime(time: number) {
  for (const end = now + time; now < end; await new Promise(setImmediate)) {
    now += STEP
    while (timers.length && timers[0]!.at <= now) timers.shift()!.run()
  }
}

/** Random numbers between 0 and 1, the same for each seed. */
function createRandom(seed: number) {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** Few texts, so that most are repeated: equal messages are the hardest to match with their echoes. */
const texts = ['好', '收到', '在吗', '有货吗', '两台']

class Server {
  messages: { log_id: number; uid: number; msn: string; msn_type?: number }[] = []
  phones: Phone[] = []
  random
  constructor(seed: number) {
    this.random = createRandom(seed)
  }

  receive(uid: number, msn: string, msn_type?: number) {
    const previousId = this.messages.at(-1)?.log_id ?? 97
    const message = { log_id: previousId + 3, uid, msn, msn_type } // the server's ids have gaps
    // The text of a withdrawal is the id of the withdrawn message.
    if (msn_type === WITHDRAWN) this.messages = this.messages.filter(({ log_id }) => log_id !== Number(msn))
    this.messages.push(message)
    for (const phone of this.phones) phone.deliver(message)
  }

  page(page: number, limit: number) {
    const end = this.messages.length - (page - 1) * limit
    return end > 0 ? this.messages.slice(Math.max(0, end - limit), end) : []
  }
}

class Phone {
  /** Number of the current connection. 0 for none. */
  connectionId = 0
  /** The connection as the phone knows it. It notices a broken one late. */
  assumedConnectionId = 0
  connectionCount = 0
  latency = 50
  /** The phone can send frames, but receives none. */
  receivesNothing = false
  sentTexts: string[] = []
  refusedDrafts: Draft[] = []
  room
  composables
  scope = effectScope()

  constructor(
    private server: Server,
    readonly uid: number,
  ) {
    const connection: ChatConnection = {
      send: ({ data }) => this.sendFrame((data as { msn: string }).msn, (data as { msn_type: number }).msn_type),
      isOpen: () => this.assumedConnectionId > 0,
      flush: () =>
        new Promise(resolve => {
          schedule(2 * this.latency, () => resolve(true))
        }),
      connect: () => {},
      reconnect: () => {
        if (this.assumedConnectionId) this.open() // otherwise `breakConnection` opens the next one
      },
      loadPage: (_chat, page, limit) => this.requestPage(page, limit),
    }
    this.room = createTestRoom({ isGroup: '1', groupId: '12' }, connection, uid)
    this.composables = this.scope.run(() => {
      const history = useHistory(this.room)
      // The last argument takes back refused messages. It returns `true`, because `push` returns the new length.
      const outbox = useOutbox(this.room, history.loadSince, draft => this.refusedDrafts.push(draft) > 0)
      return {
        timeline: useTimeline(this.room, outbox.removeReplacedCopy),
        history,
        withdraw: useWithdrawMessage(this.room, history.loadSince),
        outbox,
      }
    })!
    server.phones.push(this)
    openPhones.push(this)
    this.open()
  }

  open() {
    this.connectionId = this.assumedConnectionId = ++this.connectionCount
    this.latency = 20 + this.server.random() * 300
    void this.composables.history.loadNewest()
  }

  breakConnection() {
    const { random } = this.server
    this.connectionId = 0
    schedule(random() * 8000, () => {
      this.assumedConnectionId = 0
    })
    schedule(8000 + random() * 8000, () => this.open())
  }

  sendFrame(msn: string, type: number) {
    const { connectionId } = this
    if (!this.assumedConnectionId) return false
    this.sentTexts.push(msn)
    schedule(this.latency, () => {
      // If the connection breaks on the way, half of the frames still arrive.
      if (connectionId && (this.connectionId === connectionId || this.server.random() < 0.5))
        this.server.receive(this.uid, msn, type)
    })
    return true
  }

  deliver(message: Fields) {
    const { connectionId } = this
    if (!connectionId || this.receivesNothing) return
    schedule(this.latency, () => {
      if (this.connectionId === connectionId)
        void this.composables.timeline.receiveMessage({ group_id: 12, ...message })
    })
  }

  requestPage(page: number, limit: number) {
    const { random } = this.server
    return new Promise<Fields[]>((resolve, reject) => {
      schedule(random() * 200, () => {
        const reply = this.server.page(page, limit)
        schedule(random() * (random() < 0.1 ? 15_000 : 400), () =>
          random() < 0.1 ? reject(new Error('the connection broke')) : resolve(reply),
        )
      })
    })
  }

  write(text: string) {
    this.composables.outbox.send({ type: TEXT, content: text })
  }

  getShownIds = () => this.room.timeline.entries.flatMap(({ id }) => id ?? [])
  getUndeliveredTexts = () =>
    this.room.timeline.entries.flatMap(entry => (isLocalCopy(entry) && entry.undelivered ? entry.content : []))
}

/** `SEEDS=50 npx vitest run brokenConnections` tries more random runs. */
const SEEDS = Number(process.env.SEEDS) || 8

test.each(Array.from({ length: SEEDS }, (_, seed) => seed))(
  'both phones show all messages of the server, once and in its order (random run %i)',
  async seed => {
    const server = new Server(seed)
    const phones = [new Phone(server, 7), new Phone(server, 8)]
    const { random } = server

    while (phones.some(({ sentTexts }) => sentTexts.length < 500)) {
      for (const phone of phones) {
        if (phone.sentTexts.length < 500 && random() < 0.3) phone.write(texts[Math.floor(random() * texts.length)]!)
        if (phone.connectionId && random() < 0.005) phone.breakConnection()
      }
      await passTime(STEP)
    }
    await passTime(60_000)
    for (const { room, composables } of phones) {
      while (!room.isHistoryComplete) {
        void composables.history.loadOlder()
        await passTime(1000)
      }
    }

    const messageIds = server.messages.map(({ log_id }) => log_id)
    expect(messageIds.length).toBeGreaterThan(500)
    for (const phone of phones) {
      expect(phone.getShownIds()).toEqual(messageIds)
      expect(phone.room.timeline.entries.length).toBe(messageIds.length + phone.getUndeliveredTexts().length)
      const arrived = server.messages.filter(({ uid }) => uid === phone.uid).map(({ msn }) => msn)
      expect(arrived.concat(phone.getUndeliveredTexts()).sort()).toEqual(phone.sentTexts.toSorted())
    }
  },
)

test('a message whose echo was lost is found in the history, at the latest before it would be sent again', async () => {
  const server = new Server(1)
  const phone = new Phone(server, 7)
  await passTime(2000)
  phone.receivesNothing = true
  phone.write('两台都要')
  await passTime(40_000)
  expect({ arrived: phone.getShownIds().length, undelivered: phone.getUndeliveredTexts() }).toEqual({
    arrived: 1,
    undelivered: [],
  })

  phone.write('明天发货')
  phone.requestPage = () => Promise.reject(new Error('no connection'))
  await passTime(50_000)
  // Without the history, the phone can't know that it has arrived.
  expect(phone.getUndeliveredTexts()).toEqual(['明天发货'])
  const check = () => phone.composables.outbox.checkUndelivered(phone.room.timeline.entries.findLast(isLocalCopy)!)
  const failedCheck = check()
  await passTime(10_000)
  expect(await failedCheck).toBeUndefined() // so it isn't sent again
  phone.requestPage = Phone.prototype.requestPage
  const checkResult = check()
  await passTime(10_000)
  expect({
    undeliveredCopy: await checkResult,
    arrived: phone.getShownIds().length,
    undelivered: phone.getUndeliveredTexts(),
  }).toEqual({ undeliveredCopy: undefined, arrived: 2, undelivered: [] })
})

test('stops loading older messages when the server repeats its last page', async () => {
  const server = new Server(1)
  for (let count = 0; count < 50; count++) server.receive(8, '好')
  const phone = new Phone(server, 7)
  let requestCount = 0
  phone.requestPage = async (page, limit) => {
    requestCount += 1
    return server.page(Math.min(page, 3), limit) // 50 messages fill three pages
  }
  phone.open()
  await passTime(5000)
  for (let count = 0; count < 5; count++) await phone.composables.history.loadOlder()
  expect(phone.getShownIds()).toHaveLength(50)
  expect(requestCount).toBeLessThan(10)
})

test("a refused message returns to the composer, an accepted one doesn't", async () => {
  const phone = new Phone(new Server(1), 7)
  await passTime(2000)
  phone.latency = 3000
  phone.write('在吗')
  emitAppEvent('err_tip', '您已被管理员禁言') // about another group: this message still arrives
  await passTime(10_000)
  expect({ arrived: phone.getShownIds().length, refused: phone.refusedDrafts }).toEqual({ arrived: 1, refused: [] })

  phone.sendFrame = () => true // the server never receives the frame
  const draft = {
    type: TEXT,
    content: '@陈屿\u3000两台',
    answered: { id: 3, name: '', type: TEXT, text: '几台？', picture: '', source: {} },
    mentions: [{ id: 9, name: '陈屿' }],
  }
  phone.composables.outbox.send(draft)
  emitAppEvent('socket_error_message', { status: 200, message: '' }) // no refusal
  await passTime(10_000)
  expect({ rows: phone.room.timeline.entries.length, refused: phone.refusedDrafts }).toEqual({ rows: 2, refused: [] })
  emitAppEvent('socket_error_message', { status: 400, message: '您已被管理员禁言' })
  await passTime(10_000)
  expect({ rows: phone.room.timeline.entries.length, refused: phone.refusedDrafts }).toEqual({
    rows: 1,
    refused: [draft],
  })

  phone.composables.outbox.send(draft)
  emitAppEvent('err_tip', '引用消息已撤回') // the draft returns without its quote, because it would be refused again
  await passTime(10_000)
  expect(phone.refusedDrafts[1]).toEqual({ ...draft, answered: undefined })
  phone.composables.outbox.send(draft)
  emitAppEvent('err_tip', '您没有权限@所有人')
  await passTime(10_000)
  expect(phone.refusedDrafts[2]).toEqual({ ...draft, mentions: [] })
})

test('a refused picture stays in the list, without its quote', async () => {
  const phone = new Phone(new Server(1), 7)
  await passTime(2000)
  phone.room.group = { ...phone.room.group, name: '上海显卡' }
  phone.room.visible = false
  phone.sendFrame = () => true // the server never receives the frame
  const answered = { id: 3, name: '', type: TEXT, text: '几台？', picture: '', source: {} }
  phone.composables.outbox.send({ type: PICTURE, content: '/a.jpg', answered })
  phone.composables.outbox.send({ type: TEXT, content: '两台', answered })
  emitAppEvent('err_tip', '引用消息已撤回')
  await passTime(2000)
  expect(phone.room.timeline.entries).toMatchObject([
    { content: '/a.jpg', undelivered: true, answered: undefined },
    { content: '两台', undelivered: false, answered: { text: '引用的消息已撤回' } },
  ])
  expect(feedback.toast?.title).toBe('上海显卡：引用消息已撤回')
})

test('a text that the server replaces is shown once, but a lost one stays beside a message from another phone', async () => {
  const server = new Server(1)
  const phone = new Phone(server, 7)
  await passTime(2000)
  const getTexts = () => phone.room.timeline.entries.map(({ content }) => content)
  phone.sendFrame = msn => {
    schedule(phone.latency, () => server.receive(7, msn === '好' ? msn : '内容已屏蔽'))
    return true
  }
  for (const text of ['加我微信', '好', '加我电话']) phone.write(text)
  await passTime(5000)
  expect(getTexts()).toEqual(['内容已屏蔽', '好', '内容已屏蔽'])

  phone.sendFrame = () => true // gets lost when the connection breaks
  phone.write('两台都要')
  emitAppEvent('socket_open')
  server.receive(7, '明天发货')
  await passTime(5000)
  expect(getTexts().slice(3)).toEqual(['明天发货', '两台都要'])

  // The server replaces the last text. While the phone waits for the proof, an upload ends: its copy is older, and has
  // no echo either.
  phone.latency = 1000
  const uploadKey = phone.composables.outbox.appendCopy({ type: TEXT, content: '' })
  phone.write('加我微信')
  server.receive(7, '内容已屏蔽')
  await passTime(1400)
  phone.composables.outbox.sendCopy(uploadKey, { type: TEXT, content: '/uploads/a.jpg' })
  await passTime(5000)
  expect(getTexts().slice(3)).toEqual(['明天发货', '内容已屏蔽', '两台都要', '/uploads/a.jpg'])
})

test('a message withdrawn over a broken connection stays visible until the server has withdrawn it', async () => {
  const server = new Server(1)
  const [phone, other] = [new Phone(server, 7), new Phone(server, 8)]
  await passTime(2000)
  phone.write('9.8万')
  await passTime(2000)
  phone.connectionId = 0
  const withdrawing = phone.composables.withdraw(phone.room.timeline.entries[0]!)
  await passTime(3000)
  // The withdrawn message is left out. Its withdrawal is an entry of the kind `withdrawn`.
  const getKinds = ({ room }: Phone) => withoutWithdrawn(room.timeline.entries).map(({ kind }) => kind)
  const getState = () => ({ withdrawing: phone.room.withdrawingIds.size, own: getKinds(phone), other: getKinds(other) })
  expect(getState()).toEqual({ withdrawing: 1, own: ['text'], other: ['text'] })
  await passTime(30_000)
  await withdrawing
  expect(getState()).toEqual({ withdrawing: 0, own: ['withdrawn'], other: ['withdrawn'] })
})

test('shows messages that load after the timeout, and counts those that arrived during a disconnection', async () => {
  const server = new Server(1)
  for (let count = 0; count < 5; count++) server.receive(8, '好')
  const slowRequests = vi.spyOn(Phone.prototype, 'requestPage').mockImplementation(
    (page, limit) =>
      new Promise(resolve => {
        schedule(11_500, () => resolve(server.page(page, limit)))
      }),
  )
  const phone = new Phone(server, 7)
  await passTime(11_000)
  expect(phone.room.historyState).toBe('failed')
  await passTime(3000)
  expect({ history: phone.room.historyState, arrived: phone.getShownIds().length }).toEqual({
    history: 'loaded',
    arrived: 5,
  })

  slowRequests.mockRestore()
  await passTime(30_000)
  phone.room.followsNewest = false
  phone.receivesNothing = true
  for (let count = 0; count < 60; count++) server.receive(8, '有货')
  phone.open()
  await passTime(30_000)
  expect({ arrived: phone.getShownIds().length, unseen: phone.room.unseenCount }).toEqual({ arrived: 65, unseen: 60 })
})

test('after a long disconnection, loads the newest messages, and the others when the user scrolls up', async () => {
  const server = new Server(1)
  for (let count = 0; count < 5; count++) server.receive(8, '好')
  const phone = new Phone(server, 7)
  await passTime(5000)
  phone.room.followsNewest = false
  phone.receivesNothing = true
  for (let count = 0; count < 600; count++) server.receive(8, '有货')
  phone.open()
  await passTime(60_000)
  const messageIds = server.messages.map(({ log_id }) => log_id)
  expect(phone.getShownIds()).toEqual(messageIds.slice(-500))
  while (!phone.room.isHistoryComplete) {
    void phone.composables.history.loadOlder()
    await passTime(1000)
  }
  expect(phone.getShownIds()).toEqual(messageIds)
})

test('removes messages that were deleted during a disconnection', async () => {
  const server = new Server(1)
  for (let count = 0; count < 50; count++) server.receive(8, '好')
  const phone = new Phone(server, 7)
  await passTime(2000)
  void phone.composables.history.loadOlder()
  await passTime(2000)
  expect(phone.getShownIds()).toHaveLength(40) // two pages
  for (const index of [49, 44, 15]) server.messages.splice(index, 1)
  phone.open()
  await passTime(2000)
  while (!phone.room.isHistoryComplete) {
    void phone.composables.history.loadOlder()
    await passTime(1000)
  }
  expect(phone.getShownIds()).toEqual(server.messages.map(({ log_id }) => log_id))
})

test('loads a message from the history if its frame was skipped', async () => {
  const server = new Server(1)
  const phone = new Phone(server, 7)
  await passTime(2000)
  phone.receivesNothing = true
  server.receive(8, '很长')
  emitAppEvent('frame_skipped')
  await passTime(2000)
  expect(phone.getShownIds()).toHaveLength(1)
})

test('finds a message whose echo was lost, even if many others have been written since', async () => {
  const server = new Server(1)
  server.receive(8, '有货吗')
  const phone = new Phone(server, 7)
  await passTime(2000)
  phone.receivesNothing = true
  phone.write('两台都要')
  await passTime(1000)
  for (let count = 0; count < 70; count++) server.receive(8, '好')
  const { entries } = phone.room.timeline
  phone.scope.stop()

  const restarted = new Phone(server, 7)
  restarted.room.timeline = {
    ...emptyTimeline,
    entries: entries.filter(isLocalCopy).map(copy => ({ ...copy, undelivered: true })),
  }
  await passTime(2000)
  expect(restarted.getUndeliveredTexts()).toEqual(['两台都要'])
  const checkResult = restarted.composables.outbox.checkUndelivered(restarted.room.timeline.entries.find(isLocalCopy)!)
  await passTime(10_000)
  expect({
    undeliveredCopy: await checkResult,
    arrived: restarted.getShownIds().length,
    undelivered: restarted.getUndeliveredTexts(),
  }).toEqual({ undeliveredCopy: undefined, arrived: 72, undelivered: [] })
})
