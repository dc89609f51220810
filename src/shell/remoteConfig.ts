import { getconfig } from '@/api/config'
import { emitAppEvent } from '@/platform/events'
import { storage } from '@/platform/storage'
import { Cache } from '@/session/cache'
import { useAppStore } from '@/session/store'
import type { RemoteConfig } from '@/session/store'
import { retryLater } from './retryLater'

declare module '@/platform/events' {
  interface AppEvents {
    /**
     * The server's switches, texts and theme have loaded. Part of the public interface: nothing in this app listens to
     * it.
     */
    update: RemoteConfig
  }
}

const CONFIG_TIMEOUT = 5000

/**
 * Loads the server's configuration at the start, and again after a failure. Until then, the configuration of the last
 * run is used.
 */
export async function loadRemoteConfig(failureCount = 0) {
  try {
    const timeout = new Promise<never>((_, reject) => setTimeout(reject, CONFIG_TIMEOUT, new Error('配置请求超时')))
    const { data } = await Promise.race([getconfig(), timeout])
    applyConfig(data)
  } catch (error) {
    console.warn('获取配置数据失败:', error)
    const lastConfig = storage.getRecord<RemoteConfig>('config')
    if (lastConfig) useAppStore().GLOBAL_DATA(lastConfig)
    retryLater(() => loadRemoteConfig(failureCount + 1), failureCount)
  }
}

function applyConfig(config: RemoteConfig) {
  if (!config || typeof config !== 'object') throw new Error('配置为空')
  const store = useAppStore()
  emitAppEvent('update', config)
  store.GLOBAL_DATA(config)
  // The entries of the cache and `SUBSCRIBE_MESSAGE` are part of the public interface. Nothing in this app reads them.
  Cache.set('BIND_PHONE', config.wechat_phone_switch)
  if (config.wechat_config_appid) Cache.set('WECHAT_APPID', config.wechat_config_appid)
  else Cache.clear('WECHAT_APPID')

  // Without a theme, the reply is incomplete: this throws, and the last complete one is restored.
  const { theme, type } = config.global_theme as { theme: unknown; type: unknown }
  store.VIEW_COLOR(String(theme))
  store.KEY_COLOR(`_${type}`) // the end of the names of the theme's pictures, such as "_blue"
  storage.set('config', config)
  storage.set('SUBSCRIBE_MESSAGE', config.tempid)
}
