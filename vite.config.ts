import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { defineConfig } from 'vite'
import { replyCoercers } from './scripts/replyCoercers.ts'
import { settings } from './scripts/settings.ts'
import { localServer } from './server/vite.ts'

interface Modules {
  getModuleInfo: (id: string) => { importedIds: readonly string[] } | null
}

/**
 * Returns a name for all modules that these files import, directly or indirectly. A chunk also contains the
 * dependencies of its modules, so what loads first needs the highest priority.
 */
function withImports(name: string, files: string[]) {
  let found: Set<string> | undefined
  const find = (modules: Modules) => {
    const ids = new Set(files.map(file => fileURLToPath(new URL(file, import.meta.url))))
    for (const id of ids) for (const imported of modules.getModuleInfo(id)?.importedIds ?? []) ids.add(imported)
    return ids
  }
  return (id: string, modules: Modules) => ((found ??= find(modules)).has(id) ? name : undefined)
}

const ofFirstScreen = withImports('first', ['src/main.ts', 'src/features/home/pages/Home.vue'])
const ofServices = withImports('services', ['src/shell/services.ts'])

/**
 * Hides icons from screen readers, because a text or the button's label describes them. For an icon without either, use
 * `aria-hidden="false" role="img" aria-label="…"`.
 */
const hideFromReaders = (_collection: string, _icon: string, attributes: Record<string, string>) => {
  attributes['aria-hidden'] = 'true'
}

export default defineConfig({
  plugins: [
    vue({ features: { optionsAPI: false } }),
    icons({ compiler: 'vue3', scale: 1, iconCustomizer: hideFromReaders }),
    replyCoercers(),
    localServer(),
    settings(),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  build: {
    target: ['chrome111', 'safari16.4'],
    assetsInlineLimit: 2048,
    reportCompressedSize: false,
    license: { fileName: 'licences.txt' },
    // On slow connections, many requests cost more than their bytes. So the first screen loads a single file, and so do
    // the services that start after it. A third one contains small views and icons that several later screens share.
    rolldownOptions: {
      checks: { bundlerTimings: false }, // these warnings would hide those for an operator
      output: {
        codeSplitting: {
          groups: [
            { name: ofFirstScreen, debugName: 'first', test: /src.(?!features|main)|icons/, priority: 3 },
            { name: ofServices, debugName: 'services', test: /src/, priority: 2 },
            { name: 'shared', minShareCount: 3, test: /src.(ui|screen)|icons/, priority: 1 },
          ],
        },
      },
    },
  },
})
