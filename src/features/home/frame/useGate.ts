import { ref } from 'vue'
import { toast } from '@/platform/feedback'
import { isOnline, onNetworkChange } from '@/platform/network'
import { whilePageShows } from '@/platform/pages'
import { storage } from '@/platform/storage'

const KNOWN = 'IOS_NETWORK_PERMISSION_SELECTED'
const STARTED = 'IS_FIRST_LAUNCH'

/** Whether the network has worked before on this phone. Until then its system may still ask the person whether the app may use it. */
export const isNetworkKnown = () => storage.get(KNOWN) === '1'

/** What a tab shows, and how it is loaded when the network allows it. */
export interface Contents {
  /** Loads what isn't loading already. */
  load: () => unknown
  /** Whether nothing of the list has come yet. */
  isEmpty: () => boolean
  /** Asks once more for what has failed beside the list. */
  retry: () => unknown
}

/**
 * A tab whose contents load by themselves says so when there is no network, and goes on when there is one. On the very
 * first start it waits until the network can be used.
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

  /** Some phones don't tell when the person has allowed the network. */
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
