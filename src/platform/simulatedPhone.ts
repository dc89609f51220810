/**
 * For tests: the native half of a Capacitor app. Like the real bridge, it transfers only JSON records, no other values and no
 * functions. Call it before Capacitor is imported.
 */

type Method = (options: never) => unknown
type Plugins = Record<string, Record<string, Method>>

interface Bridge {
  PluginHeaders: { name: string, methods: { name: string, rtype?: 'promise' }[] }[]
  nativePromise: (plugin: string, method: string, options?: object) => Promise<unknown>
  nativeCallback: (plugin: string, method: string, options: { eventName: string }, listener: (told: unknown) => void) => string
}

const heard = new Map<string, (told: unknown) => void>()

function carry(value: unknown, where: string) {
  if (value === undefined) return undefined
  if (typeof value !== 'object' || value === null || Array.isArray(value)) throw new TypeError(`${where}: only records pass the bridge`)
  return JSON.parse(JSON.stringify(value)) as object
}

export function simulatePhone(platform: 'android' | 'ios', plugins: Plugins) {
  Object.assign(globalThis, {
    androidBridge: platform === 'android' ? {} : undefined,
    webkit: platform === 'ios' ? { messageHandlers: { bridge: {} } } : undefined,
  })
  heard.clear()
  const bridge: Bridge = {
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: [...Object.keys(methods).map(method => ({ name: method, rtype: 'promise' as const })), { name: 'addListener' }, { name: 'removeListener' }],
    })),
    async nativePromise(plugin, method, options) {
      const where = `${plugin}.${method}`
      const taken = carry(options, where)
      return carry(await (plugins[plugin]![method] as (options?: object) => unknown)(taken), where)
    },
    nativeCallback(plugin, method, { eventName }, listener) {
      if (method === 'addListener') heard.set(`${plugin}.${eventName}`, listener)
      else heard.delete(`${plugin}.${eventName}`)
      return eventName
    },
  }
  const known = globalThis as { Capacitor?: object }
  known.Capacitor = Object.assign(known.Capacitor ?? {}, bridge)
}

/** Sends an event from the native half. */
export const tellFromPhone = (plugin: string, event: string, told?: object) => heard.get(`${plugin}.${event}`)?.(carry(told, event))
