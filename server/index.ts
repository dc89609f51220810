import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { createApi } from './api'
import { createControls } from './controls'
import { isServerPath, serveFiles } from './files'
import { serveObjectStore } from './objectStore'
import { createSockets } from './sockets'
import { World } from './world'

// Scripts outside the repository use the second name.
export { startSimulation, startSimulation as bringToLife } from './startSimulation'
export { introduction } from './world/seed/people' // printed by `npm start`

interface Options {
  world?: World
  /** Folder of the built app, to serve it as well. */
  files?: string
  /** Prints nothing, not even SMS codes. */
  quiet?: boolean
}

/** Creates the server without a port. `npm start` attaches it to Vite's server. */
export function createBackend({ world = new World(), files, quiet = false }: Options = {}) {
  const log = quiet ? () => {} : console.log
  const controls = createControls() // for tests: they inspect requests and change replies
  const sockets = createSockets(world, controls, log)
  const app = createApi({ world, send: sockets.send, log }, controls)
  serveObjectStore(app, world)
  serveFiles(app, world, files)

  return Object.assign(controls, {
    world,
    isServerPath,
    handleRequest: getRequestListener(app.fetch, { overrideGlobalObjects: false }),
    handleUpgrade: sockets.handleUpgrade,
    send: sockets.send,
    cutSockets: sockets.disconnect,
    countSockets: sockets.countSockets,
    revokeTokens: (uid: number) => world.signOut(uid),
    lastSmsCode: (phone: string) => world.smsCodes.get(phone)?.code,
    /** Position of the missing piece in the last captcha, in units of the picture's width. */
    lastPuzzlePosition: () =>
      [...world.tickets.values()].findLast(({ purpose }) => purpose === 'puzzle')?.value as number | undefined,
    moveClock: (seconds: number) => {
      world.clockOffset += seconds
    },
  })
}

export type Backend = ReturnType<typeof createBackend>

export async function startServer({ port = 0, ...options }: Options & { port?: number } = {}) {
  const backend = createBackend(options)
  // With `varyReplyFormats`, `api.ts` needs this module for each reply. Loading it takes seconds, so it is done before
  // the first request.
  if (backend.varyReplyFormats) await import('./variants')
  const http = createServer(backend.handleRequest).on('upgrade', backend.handleUpgrade)
  await new Promise<void>((resolve, reject) => http.once('error', reject).listen(port, resolve))

  return Object.assign(backend, {
    url: `http://localhost:${(http.address() as AddressInfo).port}`,
    async close() {
      backend.cutSockets()
      http.closeAllConnections()
      await new Promise(resolve => http.close(resolve))
    },
  })
}

export type LocalServer = Awaited<ReturnType<typeof startServer>>
