import { getOpenAdv } from '@/api/config'
import { whenIdle } from '@/platform/idle'
import { forgetOpening, keepOpening } from './opening'

let hasStarted = false

/** Loads the advertisement for the next app start, once per run and when the app is idle. */
export function prepareOpening() {
  if (hasStarted) return
  hasStarted = true
  whenIdle(async () => {
    try {
      const reply = await getOpenAdv()
      const { config, list = [] } = reply.data
      if (!config?.open_screen_switch || !list.length) return forgetOpening()
      keepOpening(reply)
      for (const { pic } of list) new Image().src = pic
    } catch (error) {
      console.info('[splash] nothing to open with', error)
    }
  })
}
