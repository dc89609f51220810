import { ref } from 'vue'
import { toast } from '@/platform/feedback'
import { isOnline, onNetworkChange } from '@/platform/network'
import { whilePageShows } from '@/platform/pages'
import { storage } from '@/platform/storage'

const HAS_BEEN_ONLINE_KEY = 'IOS_NETWORK_PERMISSION_SELECTED'
/**
 * Storage key. In spite of its name, it is missing at the first start and set from then on. It only decides between the
 * next two delays.
 */
const STARTED_KEY = 'IS_FIRST_LAUNCH'
/** Milliseconds until the network is checked again, at the first start of the app and later. */
const FIRST_START_CHECK_DELAY = 1800
const CHECK_DELAY = 2000

/**
 * Whether the network has worked before on this phone. Until then, the system may still ask the user for permission.
 */
export const hasBeenOnline = () => storage.get(HAS_BEEN_ONLINE_KEY) === '1'

/** The content of a tab, loaded once the network is available. */
export interface TabContent {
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
export function useNetworkRecovery({ load, isEmpty, retry }: TabContent) {
  const isOffline = ref(false)
  let isFirstCheck = true
  let checkTimer: ReturnType<typeof setTimeout> | undefined

  function loadContent() {
    const shouldLoad = isOffline.value || isEmpty()
    clearTimeout(checkTimer)
    storage.set(HAS_BEEN_ONLINE_KEY, '1')
    isOffline.value = false
    if (shouldLoad) load()
    retry()
  }

  /** Some phones send no event when the user has allowed network access. */
  function scheduleCheck() {
    clearTimeout(checkTimer)
    const delay = storage.get(STARTED_KEY) ? CHECK_DELAY : FIRST_START_CHECK_DELAY
    checkTimer = setTimeout(async () => {
      if (await isOnline()) loadContent()
    }, delay)
    storage.set(STARTED_KEY, '1')
  }

  async function checkNetwork() {
    const wasFirstCheck = isFirstCheck
    isFirstCheck = false
    if (!(await isOnline())) {
      isOffline.value = true
      if (wasFirstCheck) scheduleCheck()
    } else if (isOffline.value || !hasBeenOnline()) loadContent() // otherwise the content loads by itself
  }

  whilePageShows(() => {
    const stopListening = onNetworkChange(online => {
      if (online) loadContent()
      else isOffline.value = true
    })
    void checkNetwork()
    return () => {
      stopListening()
      clearTimeout(checkTimer)
    }
  })

  async function reconnect() {
    if (await isOnline()) {
      loadContent()
      toast('网络已连接', 'success')
    } else {
      isOffline.value = true
      scheduleCheck()
      toast('网络连接失败，请检查网络设置')
    }
  }

  return { isOffline, reconnect }
}
