import type { Plugin, ViteDevServer } from 'vite'
import { markAsLocal } from './markAsLocal.ts'
import type * as localServerModule from './index'

type Backend = localServerModule.Backend

/** Runs the local server within Vite, for `npm start`. */
export function localServer(): Plugin {
  let backend: Backend
  let introduction = ''
  let stopSimulation = () => {}

  /** Reloads changed handlers and keeps the data. If files of the data itself change, only logins survive. */
  async function load(vite: ViteDevServer, previous?: Backend, keepData = true) {
    const server = (await vite.ssrLoadModule('/server/index.ts')) as typeof localServerModule
    introduction = server.introduction
    backend = server.createBackend({ world: keepData ? previous?.world : undefined })
    for (const [token, login] of previous?.world.logins ?? []) backend.world.logins.set(token, login)
    previous?.cutSockets()
    stopSimulation()
    // Plain `vite` simulates nothing, so that screenshots are reproducible.
    if (process.env.npm_lifecycle_event === 'start') stopSimulation = server.startSimulation(backend)
  }

  return {
    name: 'local-server',
    apply: () => !process.env.VITEST,

    transformIndexHtml: (page, { server }) => (server ? markAsLocal(page) : page),

    async configureServer(vite) {
      await load(vite)
      vite.httpServer?.on('upgrade', (request, connection, head) =>
        backend.handleUpgrade(request, connection as never, head),
      )
      vite.middlewares.use((request, response, next) => {
        if (backend.isServerPath(request.url?.split('?')[0] ?? '')) void backend.handleRequest(request, response)
        else next()
      })
      const printUrls = vite.printUrls.bind(vite)
      vite.printUrls = () => {
        printUrls()
        vite.config.logger.info(introduction)
      }
    },

    async hotUpdate({ file, server }) {
      // Vite calls this once for the browser and once for the server.
      if (this.environment.name !== 'ssr' || !file.includes('/server/') || file.endsWith('.test.ts')) return
      await load(server, backend, !file.includes('/server/world/'))
      server.config.logger.info('The local server has reloaded', { timestamp: true })
      return [] // nothing is left for Vite to update
    },
  }
}
