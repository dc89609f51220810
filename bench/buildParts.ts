import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import type { Rollup } from 'vite'

declare global {
  var parts: typeof import('./parts')
}

let built: Promise<string> | undefined

/** A script that puts what is in `parts.ts` under that name, in a page or in Node. */
export const buildParts = () => built ??= bundle()

async function bundle() {
  const [{ output }] = await build({
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: { entry: fileURLToPath(new URL('parts.ts', import.meta.url)), formats: ['iife'], name: 'parts' },
    },
  }) as [Rollup.RollupOutput]
  return output[0].code
}
