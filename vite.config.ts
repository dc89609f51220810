import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { defineConfig } from 'vite'
import { localServer } from './server/vite.ts'

export default defineConfig({
  plugins: [vue(), icons({ compiler: 'vue3', scale: 1 }), localServer()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  build: {
    target: ['chrome111', 'safari16.4'],
    assetsInlineLimit: 2048,
    reportCompressedSize: false,
    // Small views and icons of many screens come in one file: on a slow line forty requests cost more than their bytes.
    rolldownOptions: { output: { codeSplitting: { groups: [{ name: 'shared', minShareCount: 3, test: /src.(ui|screen)|icons/ }] } } },
  },
})
