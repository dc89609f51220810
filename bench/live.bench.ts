/*
 * Measures how the app copes with socket traffic: the delay until the unread badge changes, the
 * longest animation frame during a flood of frames, and the time that 100 clients need to
 * reconnect after a restart. The badge and the flood are measured with the whole app in a browser,
 * the restart with `ChatSocketClient` alone in the test's own Node.js process. Arrival times of
 * frames are put on the scale of `whenPainted`, so that the two can be subtracted.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { runInThisContext } from 'node:vm'
import { WebSocket as NodeSocket } from 'ws'
import type { Socket, SocketListeners } from '@/platform/socket'
import { startServer } from '../server'
import { sendMessage } from '../server/sendMessage'
import { expect, test } from '../tests/app'
import type { App } from '../tests/app'
import { buildAppModules } from './buildAppModules'
import { timeSinceReply, watchFrames, whenPainted } from './page'
import { addRow } from './table'

const BADGE = 'nav .ui-badge'

/** Records when each socket frame arrives, in milliseconds since 1970. */
const recordSocketFrames = ({ page }: App) =>
  page.addInitScript(() => {
    globalThis.socketFrameTimes = []
    // The subclass adds its listener in the constructor, before the app can add one, so a frame's
    // time is stored before the app handles it.
    globalThis.WebSocket = class extends WebSocket {
      constructor(...args: ConstructorParameters<typeof WebSocket>) {
        super(...args)
        this.addEventListener('message', ({ timeStamp }) => socketFrameTimes.push(performance.timeOrigin + timeStamp))
      }
    }
  })

declare global {
  var socketFrameTimes: number[]
}

test('The unread count changes', async ({ app, server }) => {
  const frameDurations: number[] = []
  const replyDurations: number[] = []
  const [user, group] = [server.world.person('何以川'), server.world.groups.get(8)!]
  // Has to come before the page is opened, because an init script runs only in documents that are
  // loaded afterwards.
  await recordSocketFrames(app)
  await app.signInAs(user)
  await app.open('/pages/user/index')
  const badge = app.screen.locator(BADGE)
  await expect(badge).toHaveText('15')
  await expect.poll(() => server.countSockets(user.uid)).toBe(1)
  // Each round raises the badge by two: from 15, the quote makes it 16 and the message 17, and the
  // next round expects 18. That gives 20 values for each row of the table.
  for (let unread = 16; unread < 56; unread += 2) {
    // For a quote, the frame contains the new count.
    const paintedAfterFrame = whenPainted(app, BADGE, String(unread))
    const quotes = server.world.quoteNotices.get(user.uid)!
    quotes.unread_count += 1
    quotes.version += 1
    server.send(user.uid, { type: 'supply_quote_count', data: quotes })
    // The paint is awaited first, so that the quote's frame is already recorded when the last time
    // is read.
    frameDurations.push((await paintedAfterFrame) - (await app.page.evaluate(() => socketFrameTimes.at(-1)!)))

    // For a message, the app requests the count.
    const paintedAfterReply = whenPainted(app, BADGE, String(unread + 1))
    sendMessage(server, 'group_chat', group, { uid: 9, msn: `现货第 ${unread} 台`, msn_type: 1 })
    replyDurations.push(await timeSinceReply(app, 'user/notice/count', paintedAfterReply))
  }
  addRow('from the frame to the changed badge', frameDurations, '50 ms')
  addRow('from the reply to the changed badge', replyDurations, '50 ms')
})

for (const [name, address] of [
  ['me', '/pages/user/index'],
  ['messages', '/pages/chatlist/indexNew'],
] as const) {
  test(`1,000 socket frames per second, on the ${name} tab`, async ({ app, server }) => {
    const user = server.world.person('何以川')
    const groups = [...server.world.groups.values()].filter(({ members }) => members.has(user.uid))
    await app.signInAs(user)
    await app.open(address)
    await expect.poll(() => server.countSockets(user.uid)).toBe(1)
    const durations: number[] = []
    for (let round = 0; round < 5; round++) {
      const { longest } = await watchFrames(app, async () => {
        const start = performance.now()
        // Each message causes three frames: the message, its conversation, and the unread count.
        for (let index = 0; index < 333; index++) {
          sendMessage(server, 'group_chat', groups[index % groups.length]!, {
            uid: 9,
            msn: `现货第 ${index} 台`,
            msn_type: 1,
          })
          // 333 messages, 3 ms apart and with three frames each, make about 1,000 frames in a
          // second. The delay is counted from `start`, so a late message doesn't push back the
          // ones after it.
          await delay(start + index * 3 - performance.now())
        }
      })
      durations.push(longest)
    }
    addRow('longest animation frame', durations, '50 ms')
  })
}

test('The server restarts', async ({ server }) => {
  // Runs the bundle in the global scope of this process, where its variable becomes the global
  // `appModules`.
  runInThisContext(await buildAppModules())
  appModules.setActivePinia(appModules.createPinia())
  appModules.setAppPrivacyConsent(true)
  appModules.useAppStore().LOGIN({ token: server.world.signIn(server.world.person('何以川')).token, time: 3600 })
  const sockets = new Set<NodeSocket>()
  let maxSocketCount = 0
  /** Replaces the phone's network and sockets. */
  const platform = {
    isOnline: async () => true,
    // Reports no change of the network, so the clients have to learn of the restart from their
    // sockets.
    onNetworkChange: () => () => {},
    openSocket(url: string, { open, message, error, close }: SocketListeners): Socket {
      const socket = new NodeSocket(server.url + url.slice(url.indexOf('?')))
      // A socket counts from its creation until its `close` event, even while it is still
      // connecting. More than 100 at once would mean that some client opened a second one before
      // its first was gone.
      maxSocketCount = Math.max(maxSocketCount, sockets.add(socket).size)
      return socket
        .on('open', open)
        .on('message', data => message(String(data)))
        .on('error', error)
        .on('close', (code, reason) => {
          sockets.delete(socket)
          close({ code, reason: String(reason) })
        })
    },
  }
  const clients = Array.from({ length: 100 }, () => new appModules.ChatSocketClient(platform))
  const countConnected = () => clients.filter(client => client.isConnected).length
  for (const client of clients) void client.connect()
  await expect.poll(countConnected).toBe(100)

  await server.close()
  await delay(10_000)
  // The same port keeps `server.url` valid for `openSocket`, and the same world keeps the sign-in
  // from above.
  const restartedServer = await startServer({
    quiet: true,
    world: server.world,
    port: Number(new URL(server.url).port),
  })
  const start = performance.now()
  await expect.poll(countConnected, { timeout: 60_000, intervals: [100] }).toBe(100)
  addRow('until 100 clients are connected again', [(performance.now() - start) / 1000], '35 s')
  addRow('their highest number of simultaneous connections', [maxSocketCount], '100')
  for (const client of clients) client.close()
  await restartedServer.close()
})
