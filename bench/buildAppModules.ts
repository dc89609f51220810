import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import type { Rollup } from 'vite'

declare global {
  var appModules: typeof import('./appModules')
}

let code: Promise<string> | undefined

/** Returns a script that defines the global `appModules`, in a page or in Node.js. */
export const buildAppModules = () => (code ??= bundle())

async function bundle() {
  const [{ output }] = (await build({
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: { entry: fileURLToPath(new URL('appModules.ts', import.meta.url)), formats: ['iife'], name: 'appModules' },
    },
  })) as [Rollup.RollupOutput]
  return output[0].code
}
