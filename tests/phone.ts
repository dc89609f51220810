import { existsSync, readFileSync } from 'node:fs'
import { extname, join } from 'node:path'
import type { Page } from '@playwright/test'
import { WebSocket } from 'ws'
import type { LocalServer } from '../server'

/** The phone build sends its requests to this host. */
export const PHONE_API_HOST = 'api.orvane.test'

/** The folder of the phone build. Empty if that build is older than the tested app. */
export const PHONE_FILES = process.env.PHONE_FILES ?? 'dist-phone'

const mimeTypes: Record<string, string> = {
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

type Method = (options: Record<string, unknown>) => object | void
export type Plugins = Record<string, Record<string, Method>>

/** Plug-ins that all phones have. */
const createUsualPlugins = (): Plugins => {
  const keychain = new Map<unknown, unknown>()
  return {
    App: {
      getLaunchUrl: () => ({}),
      getInfo: () => ({ id: 'com.orvane.app', name: 'Orvane', version: '1.0.82', build: '1000082' }),
      exitApp() {},
    },
    Device: {
      getInfo: () => ({
        platform: 'android',
        manufacturer: 'Xiaomi',
        model: '24031',
        osVersion: '15',
        operatingSystem: 'android',
        isVirtual: false,
        webViewVersion: '130',
      }),
    },
    Network: { getStatus: () => ({ connected: true, connectionType: 'wifi' }) },
    Clipboard: { read: () => ({ value: '', type: 'text/plain' }), write() {} },
    SecureStorage: {
      internalGetItem: ({ prefixedKey }) => ({ data: keychain.get(prefixedKey) ?? null }),
      internalSetItem({ prefixedKey, data }) {
        keychain.set(prefixedKey, data)
      },
      internalRemoveItem: ({ prefixedKey }) => ({ success: keychain.delete(prefixedKey) }),
    },
  }
}

/**
 * Runs the built app as Capacitor's Android shell does: at https://localhost, with the server on another host and
 * plug-ins behind the real bridge.
 */
export async function runInPhone(page: Page, server: LocalServer, ownPlugins: Plugins = {}) {
  await installPlugins(page, { ...createUsualPlugins(), ...ownPlugins })
  await serveAppFiles(page)
  await forwardRequests(page, server)
  await forwardSockets(page, server)
}

async function installPlugins(page: Page, plugins: Plugins) {
  await page.exposeFunction('callNative', async (text: string) => {
    const { pluginId, methodName, options } = JSON.parse(text) as {
      pluginId: string
      methodName: string
      options?: object
    }
    const method = plugins[pluginId]?.[methodName]
    if (!method) throw new TypeError(`${pluginId}.${methodName} is not implemented here`)
    const data = await method(Object(options) as Record<string, unknown>)
    if (data !== undefined && (typeof data !== 'object' || Array.isArray(data)))
      throw new TypeError(`${pluginId}.${methodName} must return a record`)
    return data
  })
  const headers = Object.entries(plugins).map(([name, methods]) => ({
    name,
    methods: [
      ...Object.keys(methods).map(method => ({ name: method, rtype: 'promise' })),
      { name: 'addListener' },
      { name: 'removeListener' },
    ],
  }))
  const bridge = readFileSync('node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js', 'utf8')
  await page.addInitScript(`if (window === top) {
    const listeners = {}
    const reply = message => androidBridge.onmessage({ data: JSON.stringify(message) })
    window.androidBridge = { async postMessage(text) {
      const { pluginId, methodName, callbackId, options } = JSON.parse(text)
      if (methodName === 'addListener') return void (listeners[pluginId + options.eventName] = callbackId)
      if (methodName === 'removeListener') return
      const result = await callNative(text).then(
        data => ({ success: true, data }),
        ({ message }) => ({ success: false, error: { message } }),
      )
      reply({ callbackId, pluginId, methodName, save: false, ...result })
    } }
    window.emitPluginEvent = (pluginId, event, data) =>
      reply({ callbackId: listeners[pluginId + event], pluginId, save: true, success: true, data })
    window.WEBVIEW_SERVER_URL = 'https://localhost'
    window.Capacitor = { Plugins: {}, PluginHeaders: ${JSON.stringify(headers)} }
    ${bridge}
  }`)
}

const serveAppFiles = (page: Page) =>
  page.route('https://localhost/**', route => {
    const { pathname } = new URL(route.request().url())
    const file = /\.\w+$/.test(pathname) ? pathname : '/index.html'
    try {
      // The seed names its pictures without a host.
      const folder = existsSync(join('server', file)) ? 'server' : PHONE_FILES
      return route.fulfill({
        body: readFileSync(join(folder, file)),
        contentType: mimeTypes[extname(file)] ?? 'text/html',
      })
    } catch {
      return route.fulfill({ status: 404 })
    }
  })

const forwardRequests = (page: Page, server: LocalServer) =>
  page.route(`https://${PHONE_API_HOST}/**`, async route => {
    try {
      const url = route.request().url().replace(`https://${PHONE_API_HOST}`, server.url)
      const response = await route.fetch({ url })
      const corsHeaders = {
        'access-control-allow-origin': 'https://localhost',
        'access-control-allow-headers': '*',
        'access-control-expose-headers': 'date',
      }
      await route.fulfill({ response, headers: { ...response.headers(), ...corsHeaders } })
    } catch {
      await route.abort().catch(() => {}) // the test has ended, and its server is closed
    }
  })

const forwardSockets = (page: Page, server: LocalServer) =>
  page.routeWebSocket(`wss://${PHONE_API_HOST}/**`, socket => {
    const url = socket.url().replace(`wss://${PHONE_API_HOST}`, server.url.replace('http', 'ws'))
    const serverSocket = new WebSocket(url)
    serverSocket.onmessage = ({ data }) => socket.send(String(data))
    socket.onMessage(text => {
      if (serverSocket.readyState === WebSocket.OPEN) serverSocket.send(text)
      else serverSocket.addEventListener('open', () => serverSocket.send(text))
    })
  })

/** Sends an event of a plug-in to the app. */
export const emitPluginEvent = (page: Page, plugin: string, event: string, data: object = {}) =>
  page.evaluate(
    ([plugin, event, data]) =>
      (window as unknown as { emitPluginEvent: (...values: unknown[]) => void }).emitPluginEvent(plugin, event, data),
    [plugin, event, data] as const,
  )
