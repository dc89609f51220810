import { getOpenAdv } from '@/api/config'
import { whenIdle } from '@/platform/idle'
import { removeStoredAdvertisement, storeAdvertisement } from './storedAdvertisement'

let hasStarted = false

/** Loads the advertisement for the next app start, once per run and when the app is idle. */
export function prefetchAdvertisement() {
  if (hasStarted) return
  hasStarted = true
  whenIdle(async () => {
    try {
      const reply = await getOpenAdv()
      const { config, list = [] } = reply.data
      if (!config?.open_screen_switch || !list.length) return removeStoredAdvertisement()
      storeAdvertisement(reply)
      for (const { pic } of list) new Image().src = pic
    } catch (error) {
      console.info('[splash] failed to load the advertisement for the next start', error)
    }
  })
}
