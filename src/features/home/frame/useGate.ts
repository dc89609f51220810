import { ref } from 'vue'
import { toast } from '@/platform/feedback'
import { isOnline, onNetworkChange } from '@/platform/network'
import { whilePageShows } from '@/platform/pages'
import { storage } from '@/platform/storage'

const KNOWN = 'IOS_NETWORK_PERMISSION_SELECTED'
const STARTED = 'IS_FIRST_LAUNCH'

/**
 * Whether the network has worked before on this phone. Until then, the system may still ask the user for permission.
 */
export const isNetworkKnown = () => storage.get(KNOWN) === '1'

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
  let isNew = true
  let again: ReturnType<typeof setTimeout> | undefined

  function goOn() {
    const isHeldUp = offline.value || isEmpty()
    clearTimeout(again)
    storage.set(KNOWN, '1')
    offline.value = false
    if (isHeldUp) load()
    retry()
  }

  /** Some phones send no event when the user has allowed network access. */
  function lookAgain() {
    clearTimeout(again)
    again = setTimeout(async () => { if (await isOnline()) goOn() }, storage.get(STARTED) ? 2000 : 1800)
    storage.set(STARTED, '1')
  }

  async function check() {
    const wasNew = isNew
    isNew = false
    if (!await isOnline()) {
      offline.value = true
      if (wasNew) lookAgain()
    } else if (offline.value || !isNetworkKnown()) goOn()
  }

  whilePageShows(() => {
    const stop = onNetworkChange((online) => {
      if (online) goOn()
      else offline.value = true
    })
    void check()
    return () => {
      stop()
      clearTimeout(again)
    }
  })

  async function reconnect() {
    if (await isOnline()) {
      goOn()
      toast('网络已连接', 'success')
    } else {
      offline.value = true
      lookAgain()
      toast('网络连接失败，请检查网络设置')
    }
  }

  return { offline, reconnect }
}
