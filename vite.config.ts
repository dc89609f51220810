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
  },
})
