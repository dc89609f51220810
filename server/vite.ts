import type { Plugin, ViteDevServer } from 'vite'
import type { Backend } from './index'

/** Puts the local server into Vite's process, for `npm start`. */
export function localServer(): Plugin {
  let backend: Backend

  /** Handlers are read anew when their files change; the world goes on, unless its own files changed. */
  async function load(vite: ViteDevServer, former?: Backend) {
    const { createBackend } = await vite.ssrLoadModule('/server/index.ts') as typeof import('./index')
    backend = createBackend({ world: former?.world })
    former?.cutSockets()
  }

  return {
    name: 'local-server',
    apply: () => !process.env.VITEST,

    async configureServer(vite) {
      await load(vite)
      vite.httpServer?.on('upgrade', (request, line, head) => backend.upgrade(request, line as never, head))
      vite.middlewares.use((request, response, next) => {
        if (backend.owns(request.url ?? '')) void backend.answer(request, response)
        else next()
      })
      const printUrls = vite.printUrls.bind(vite)
      vite.printUrls = () => {
        printUrls()
        vite.config.logger.info(backend.whoCanSignIn())
      }
    },

    async hotUpdate({ file, server }) {
      if (this.environment.name !== 'ssr' || !file.includes('/server/') || file.endsWith('.test.ts')) return
      await load(server, file.includes('/server/world/') ? undefined : backend)
      server.config.logger.info('The local server has taken the change', { timestamp: true })
      return []
    },
  }
}
