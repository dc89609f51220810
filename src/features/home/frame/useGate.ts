import { ref } from 'vue'
import { toast } from '@/platform/feedback'
import { isOnline, onNetworkChange } from '@/platform/network'
import { whilePageShows } from '@/platform/pages'
import { storage } from '@/platform/storage'

const NETWORK_KNOWN_KEY = 'IOS_NETWORK_PERMISSION_SELECTED'
const STARTED_KEY = 'IS_FIRST_LAUNCH'

/**
 * Whether the network has worked before on this phone. Until then, the system may still ask the user for permission.
 */
export const isNetworkKnown = () => storage.get(NETWORK_KNOWN_KEY) === '1'

/** The content of a tab, loaded once the network is available. */
export interface Contents {
  /** Starts loading, unless it is running already. */
  load: () => unknown
  /** Whether the list has no rows yet. */
  isEmpty: () => boolean
  /** Repeats failed requests outside of the list. */
  retry: () => unknown
}

/**
 * Shows that the network is down, and loads the content when it is back. On the first start it waits for the user to
 * allow network access.
 */
export function useGate({ load, isEmpty, retry }: Contents) {
  const offline = ref(false)
  let isFirstCheck = true
  let retryTimer: ReturnType<typeof setTimeout> | undefined

  function loadContents() {
    const mustLoad = offline.value || isEmpty()
    clearTimeout(retryTimer)
    storage.set(NETWORK_KNOWN_KEY, '1')
    offline.value = false
    if (mustLoad) load()
    retry()
  }

  /** Some phones send no event when the user has allowed network access. */
  function scheduleCheck() {
    clearTimeout(retryTimer)
    retryTimer = setTimeout(async () => { if (await isOnline()) loadContents() }, storage.get(STARTED_KEY) ? 2000 : 1800)
    storage.set(STARTED_KEY, '1')
  }

  async function checkNetwork() {
    const wasFirstCheck = isFirstCheck
    isFirstCheck = false
    if (!await isOnline()) {
      offline.value = true
      if (wasFirstCheck) scheduleCheck()
    } else if (offline.value || !isNetworkKnown()) loadContents()
  }

  whilePageShows(() => {
    const stop = onNetworkChange((online) => {
      if (online) loadContents()
      else offline.value = true
    })
    void checkNetwork()
    return () => {
      stop()
      clearTimeout(retryTimer)
    }
  })

  async function reconnect() {
    if (await isOnline()) {
      loadContents()
      toast('网络已连接', 'success')
    } else {
      offline.value = true
      scheduleCheck()
      toast('网络连接失败，请检查网络设置')
    }
  }

  return { offline, reconnect }
}
