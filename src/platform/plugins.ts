import { Capacitor, registerPlugin } from '@capacitor/core'

const registered = new Map<string, unknown>()

/** The phone build registers a plug-in with Capacitor, a test puts one on `globalThis`; a browser has none. */
export function getPlugin<Plugin>(name: string): Plugin | undefined {
  const given = (globalThis as Record<string, unknown>)[name]
  if (given) return given as Plugin
  if (!registered.has(name) && Capacitor.isPluginAvailable(name)) registered.set(name, registerPlugin(name))
  return registered.get(name) as Plugin | undefined
}
