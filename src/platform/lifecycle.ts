import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { readonly, ref, watch } from 'vue'
import { withPluginTimeout } from './withPluginTimeout'

const inFront = ref(globalThis.document?.visibilityState !== 'hidden')

/** Whether the app is in the foreground. */
export const appInFront = readonly(inFront)

/** The link, or the data of a tapped notification, that opened the app or brought it to the foreground. */
let launchedWith: unknown = globalThis.orvaneLaunch

declare global {
  /** The phone build, or a test, can set this before the app starts. */
  var orvaneLaunch: unknown
}

/** Returns the data of the last launch, once. */
export function takeLaunchArguments() {
  const launchArguments = launchedWith
  launchedWith = undefined
  return launchArguments
}

/** WeChat's code for the way in which it has opened the app. Missing elsewhere. */
export const getLaunchScene = () => (globalThis.orvaneLaunch as { scene?: unknown } | undefined)?.scene

interface AppLifecycle {
  launch: () => void
  show: () => void
  hide: () => void
  exit: () => void
  /** Runs when a link was tapped while the app was in the foreground. `takeLaunchArguments` returns it. */
  follow: () => void
}

/** Runs `launch` once, then `show` and `hide` whenever the app changes between foreground and background. */
export async function startLifecycle({ launch, show, hide, exit, follow }: AppLifecycle) {
  if (Capacitor.isNativePlatform()) {
    const startLink = wasReloaded() ? undefined : (await withPluginTimeout(NativeApp.getLaunchUrl()))?.url
    launchedWith ??= startLink
    /** Some phones report the link that started the app twice. After a time in the background, the same link is a new one. */
    let repeatedLink = startLink
    const setInFront = (isActive: boolean) => {
      if (!isActive) repeatedLink = undefined
      inFront.value = isActive
    }
    // On an iPhone, `appStateChange` also fires for system dialogs, such as the one for the clipboard.
    if (Capacitor.getPlatform() === 'ios') {
      void NativeApp.addListener('pause', () => setInFront(false))
      void NativeApp.addListener('resume', () => setInFront(true))
    } else void NativeApp.addListener('appStateChange', ({ isActive }) => setInFront(isActive))
    void NativeApp.addListener('appUrlOpen', ({ url }) => {
      if (url === repeatedLink) return void (repeatedLink = undefined)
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

/** A phone with little memory drops the page and reloads it. The link that started the app was already opened then. */
const wasReloaded = () => performance.getEntriesByType('navigation').some(entry => 'type' in entry && entry.type === 'reload')

/** Closes the app on Android, when Back has nothing more to close. */
export const leaveApp = () => NativeApp.exitApp()
