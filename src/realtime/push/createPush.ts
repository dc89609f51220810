import { getPlugin } from '@/platform/plugins'
import { emitAppEvent } from '@/platform/events'
import type { PushAdapter } from './adapter'
import { createApnsAdapter } from './apnsAdapter'
import type { ApnsAdapter } from './apnsAdapter'
import type { PushProvider } from './provider'
import { createPushRegistration } from './registration'
import { createXiaomiAdapter } from './xiaomiAdapter'

export interface Push {
  registration: ReturnType<typeof createPushRegistration>
  adapter: PushAdapter
  /** The same adapter, with the functions that only iPhones have. */
  iphone?: ApnsAdapter
}

/** Connects to a push service. Returns nothing if the build has no plugin for it. */
export function createPush(provider: PushProvider): Push | undefined {
  if (provider === 'apns') {
    const plugin = getPlugin('orvappApnsPush')
    const iphone = plugin && createApnsAdapter(plugin, () => emitAppEvent('push:notification-click'))
    return iphone && { registration: createPushRegistration(provider, iphone), adapter: iphone, iphone }
  }
  const plugin = getPlugin('orvappXiaomiPush')
  const adapter =
    plugin &&
    createXiaomiAdapter(plugin, {
      appId: import.meta.env.VITE_XIAOMI_PUSH_APP_ID ?? '',
      appKey: import.meta.env.VITE_XIAOMI_PUSH_APP_KEY ?? '',
    })
  return adapter && { registration: createPushRegistration(provider, adapter), adapter }
}
