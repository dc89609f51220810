import type { Plugin, ViteDevServer } from 'vite'
import { markAsLocal } from './markAsLocal.ts'
import type * as localServerModule from './index'

type Backend = localServerModule.Backend

/** Runs the local server within Vite, for `npm start`. */
export function localServer(): Plugin {
  let backend: Backend
  let introduction = ''
  let endLife = () => {}

  /** Reloads changed handlers and keeps the data. If files of the data itself change, only logins survive. */
  async function load(vite: ViteDevServer, former?: Backend, sameWorld = true) {
    const server = await vite.ssrLoadModule('/server/index.ts') as typeof localServerModule
    introduction = server.introduction
    backend = server.createBackend({ world: sameWorld ? former?.world : undefined })
    for (const [token, login] of former?.world.logins ?? []) backend.world.logins.set(token, login)
    former?.cutSockets()
    endLife()
    // Plain `vite` simulates nothing, so that screenshots are reproducible.
    if (process.env.npm_lifecycle_event === 'start') endLife = server.bringToLife(backend)
  }

  return {
    name: 'local-server',
    apply: () => !process.env.VITEST,

    transformIndexHtml: (page, { server }) => server ? markAsLocal(page) : page,

    async configureServer(vite) {
      await load(vite)
      vite.httpServer?.on('upgrade', (request, line, head) => backend.upgrade(request, line as never, head))
      vite.middlewares.use((request, response, next) => {
        if (backend.answers(request.url?.split('?')[0] ?? '')) void backend.answer(request, response)
        else next()
      })
      const printUrls = vite.printUrls.bind(vite)
      vite.printUrls = () => {
        printUrls()
        vite.config.logger.info(introduction)
      }
    },

    async hotUpdate({ file, server }) {
      if (this.environment.name !== 'ssr' || !file.includes('/server/') || file.endsWith('.test.ts')) return
      await load(server, backend, !file.includes('/server/world/'))
      server.config.logger.info('The local server has taken the change', { timestamp: true })
      return []
    },
  }
}
