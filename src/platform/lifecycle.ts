import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { readonly, ref, watch } from 'vue'
import { answerSoon } from './soon'

const inFront = ref(globalThis.document?.visibilityState !== 'hidden')

/** Whether the app is in front of the person, and not behind another one. */
export const appInFront = readonly(inFront)

/** What started the app or brought it to the front: a link or the record of a tapped notification. */
let launchedWith: unknown = globalThis.orvaneLaunch

declare global {
  /** The phone build, or a test, can leave what the app was started with here. */
  var orvaneLaunch: unknown
}

/** Answers what came with the last launch, once. */
export function takeLaunchArguments() {
  const taken = launchedWith
  launchedWith = undefined
  return taken
}

/** WeChat's number for the way in which it has opened the app; nothing elsewhere. */
export const getLaunchScene = () => (globalThis.orvaneLaunch as { scene?: unknown } | undefined)?.scene

interface AppLifecycle {
  launch: () => void
  show: () => void
  hide: () => void
  exit: () => void
  /** A link was tapped while the app was in front; `takeLaunchArguments` has it. */
  follow: () => void
}

/** Runs `launch` once, then `show` and `hide` as the app comes and goes. */
export async function startLifecycle({ launch, show, hide, exit, follow }: AppLifecycle) {
  if (Capacitor.isNativePlatform()) {
    const startLink = wasReloaded() ? undefined : (await answerSoon(NativeApp.getLaunchUrl()))?.url
    launchedWith ??= startLink
    /** Some phones tell of the link that started the app once more. After a while in the background it is a new one. */
    let repeats = startLink
    const come = (isActive: boolean) => {
      if (!isActive) repeats = undefined
      inFront.value = isActive
    }
    // An iPhone's app is also called inactive under a question of the system, such as whether it may read the clipboard.
    if (Capacitor.getPlatform() === 'ios') {
      void NativeApp.addListener('pause', () => come(false))
      void NativeApp.addListener('resume', () => come(true))
    } else void NativeApp.addListener('appStateChange', ({ isActive }) => come(isActive))
    void NativeApp.addListener('appUrlOpen', ({ url }) => {
      if (url === repeats) return void (repeats = undefined)
      launchedWith = url
      if (inFront.value) follow()
    })
  } else {
    document.addEventListener('visibilitychange', () => { inFront.value = document.visibilityState !== 'hidden' })
  }
  window.addEventListener('pagehide', exit)

  launch()
  if (inFront.value) show()
  watch(inFront, front => front ? show() : hide(), { flush: 'sync' })
}

/** A phone short of memory drops the page and loads it anew: the link that started the app has been followed then. */
const wasReloaded = () => performance.getEntriesByType('navigation').some(entry => 'type' in entry && entry.type === 'reload')

/** Lets go of the app, where the phone's Back button finds nothing more to close. */
export const leaveApp = () => NativeApp.exitApp()
