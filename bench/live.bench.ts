import { setTimeout as pause } from 'node:timers/promises'
import { runInThisContext } from 'node:vm'
import { WebSocket as NodeSocket } from 'ws'
import type { Socket, SocketListeners } from '@/platform/socket'
import { startServer } from '../server'
import { deliver } from '../server/deliver'
import { expect, test } from '../tests/app'
import type { App } from '../tests/app'
import { buildParts } from './buildParts'
import { sinceAnswer, watchFrames, whenPainted } from './page'
import { tell } from './table'

const BADGE = 'nav .ui-badge'

/** When each frame came in, in ms since 1970. */
const hearFrames = ({ page }: App) => page.addInitScript(() => {
  globalThis.heardAt = []
  globalThis.WebSocket = class extends WebSocket {
    constructor(...opened: ConstructorParameters<typeof WebSocket>) {
      super(...opened)
      this.addEventListener('message', ({ timeStamp }) => heardAt.push(performance.timeOrigin + timeStamp))
    }
  }
})

declare global {
  var heardAt: number[]
}

test('Something unread arrives', async ({ app, server }) => {
  const [frames, counts]: [number[], number[]] = [[], []]
  const [me, group] = [server.world.person('何以川'), server.world.groups.get(8)!]
  await hearFrames(app)
  await app.isSignedInAs(me)
  await app.open('/pages/user/index')
  const badge = app.screen.locator(BADGE)
  await expect(badge).toHaveText('15')
  await expect.poll(() => server.linesOf(me.uid)).toBe(1)
  for (let unread = 16; unread < 56; unread += 2) {
    const fromFrame = whenPainted(app, BADGE, String(unread))
    const quotes = server.world.quoteNotices.get(me.uid)!
    quotes.unread_count += 1
    quotes.version += 1
    server.send(me.uid, { type: 'supply_quote_count', data: quotes })
    frames.push(await fromFrame - await app.page.evaluate(() => heardAt.at(-1)!))

    const fromCount = whenPainted(app, BADGE, String(unread + 1))
    deliver(server, 'group_chat', group, { uid: 9, msn: `现货第 ${unread} 台`, msn_type: 1 })
    counts.push(await sinceAnswer(app, 'user/notice/count', fromCount))
  }
  tell('from a frame to the changed badge', frames, '50 ms')
  tell('from the count to the changed badge', counts, '50 ms')
})

for (const [name, address] of [['me', '/pages/user/index'], ['messages', '/pages/chatlist/indexNew']] as const) {
  test(`1,000 frames come in a second, on the ${name} tab`, async ({ app, server }) => {
    const me = server.world.person('何以川')
    const chats = [...server.world.groups.values()].filter(({ members }) => members.has(me.uid))
    await app.isSignedInAs(me)
    await app.open(address)
    await expect.poll(() => server.linesOf(me.uid)).toBe(1)
    const figures: number[] = []
    for (let time = 0; time < 5; time++) {
      figures.push((await watchFrames(app, async () => {
        const start = performance.now()
        // Each message comes in three frames: itself, its conversation, and that something is unread.
        for (let message = 0; message < 333; message++) {
          deliver(server, 'group_chat', chats[message % chats.length]!, { uid: 9, msn: `现货第 ${message} 台`, msn_type: 1 })
          await pause(start + message * 3 - performance.now())
        }
      })).longest)
    }
    tell('longest frame of the screen', figures, '50 ms')
  })
}

test('The server restarts', async ({ server }) => {
  runInThisContext(await buildParts())
  parts.setActivePinia(parts.createPinia())
  parts.setAppPrivacyConsent(true)
  parts.useAppStore().LOGIN({ token: server.world.signIn(server.world.person('何以川')).token, time: 3600 })
  const lines = new Set<NodeSocket>()
  let most = 0
  const phone = {
    isOnline: async () => true,
    onNetworkChange: () => () => {},
    openSocket(url: string, { open, message, error, close }: SocketListeners): Socket {
      const socket = new NodeSocket(server.url + url.slice(url.indexOf('?')))
      most = Math.max(most, lines.add(socket).size)
      return socket
        .on('open', open)
        .on('message', data => message(String(data)))
        .on('error', error)
        .on('close', (code, reason) => {
          lines.delete(socket)
          close({ code, reason: String(reason) })
        })
    },
  }
  const clients = Array.from({ length: 100 }, () => new parts.ChatSocketClient(phone))
  const connected = () => clients.filter(client => client.isConnected).length
  for (const client of clients) void client.connect()
  await expect.poll(connected).toBe(100)

  await server.close()
  await pause(10_000)
  const again = await startServer({ quiet: true, world: server.world, port: Number(new URL(server.url).port) })
  const start = performance.now()
  await expect.poll(connected, { timeout: 60_000, intervals: [100] }).toBe(100)
  tell('100 clients are back', [(performance.now() - start) / 1000], '35 s')
  tell('connections that they had at once', [most], '100')
  for (const client of clients) client.close()
  await again.close()
})
