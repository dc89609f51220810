import { Capacitor, registerPlugin } from '@capacitor/core'

const provided = new Map<string, unknown>()
const registered = new Map<string, unknown>()

/** `phone/` puts here what Capacitor's plug-ins can do, in the words in which the app asks for it. */
export const providePlugin = (name: string, plugin: unknown) => { provided.set(name, plugin) }

/**
 * What only a phone can do, by name; a browser has none. Some come from `phone/`, some are the operator's own plug-ins in
 * the phone build, and a test puts one on `globalThis`.
 */
export function getPlugin<Plugin>(name: string): Plugin | undefined {
  const given = (globalThis as Record<string, unknown>)[name] ?? provided.get(name)
  if (given) return given as Plugin
  if (!registered.has(name) && Capacitor.isPluginAvailable(name)) registered.set(name, registerPlugin(name))
  return registered.get(name) as Plugin | undefined
}
