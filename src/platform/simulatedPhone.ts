/**
 * For tests: the native half of a Capacitor app. Like the real bridge, it transfers only JSON records, no other values
 * and no functions. Call `simulatePhone` before Capacitor is imported.
 */

type Method = (options: never) => unknown
type Plugins = Record<string, Record<string, Method>>

interface Bridge {
  PluginHeaders: { name: string; methods: { name: string; rtype?: 'promise' }[] }[]
  nativePromise: (plugin: string, method: string, options?: object) => Promise<unknown>
  nativeCallback: (
    plugin: string,
    method: string,
    options: { eventName: string },
    listener: (payload: unknown) => void,
  ) => string
}

const eventListeners = new Map<string, (payload: unknown) => void>()

/** Copies a value as the bridge does. `source` names the method or event in an error. */
function transfer(value: unknown, source: string) {
  if (value === undefined) return undefined
  if (typeof value !== 'object' || value === null || Array.isArray(value))
    throw new TypeError(`${source}: the bridge transfers only records`)
  return JSON.parse(JSON.stringify(value)) as object
}

export function simulatePhone(platform: 'android' | 'ios', plugins: Plugins) {
  // Capacitor recognizes the platform by these two.
  Object.assign(globalThis, {
    androidBridge: platform === 'android' ? {} : undefined,
    webkit: platform === 'ios' ? { messageHandlers: { bridge: {} } } : undefined,
  })
  eventListeners.clear()
  const bridge: Bridge = {
    // Capacitor calls methods with an `rtype` by `nativePromise`, and the others by `nativeCallback`.
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: [
        ...Object.keys(methods).map(method => ({ name: method, rtype: 'promise' as const })),
        { name: 'addListener' },
        { name: 'removeListener' },
      ],
    })),
    async nativePromise(plugin, method, options) {
      const source = `${plugin}.${method}`
      const input = transfer(options, source)
      return transfer(await (plugins[plugin]![method] as (options?: object) => unknown)(input), source)
    },
    nativeCallback(plugin, method, { eventName }, listener) {
      if (method === 'addListener') eventListeners.set(`${plugin}.${eventName}`, listener)
      else eventListeners.delete(`${plugin}.${eventName}`)
      return eventName
    },
  }
  const globals = globalThis as { Capacitor?: object }
  globals.Capacitor = Object.assign(globals.Capacitor ?? {}, bridge)
}

/** Sends an event from the native half. */
export const emitPluginEvent = (plugin: string, event: string, payload?: object) =>
  eventListeners.get(`${plugin}.${event}`)?.(transfer(payload, event))
