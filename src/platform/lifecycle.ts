import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { readonly, ref, watch } from 'vue'
import { withPluginTimeout } from './withPluginTimeout'

const isInForeground = ref(globalThis.document?.visibilityState !== 'hidden')

/** Whether the app is in the foreground. */
export const isAppInForeground = readonly(isInForeground)

/** The link, or the data of a tapped notification, that opened the app or brought it to the foreground. */
let pendingLaunchArguments: unknown = globalThis.orvaneLaunch

declare global {
  /** The phone build, or a test, can set this before the app starts. */
  var orvaneLaunch: unknown
}

/** Returns the data of the last launch, once. */
export function takeLaunchArguments() {
  const launchArguments = pendingLaunchArguments
  pendingLaunchArguments = undefined
  return launchArguments
}

/** WeChat's code for where in WeChat the app was opened. Missing if it was opened elsewhere. */
export const getLaunchScene = () => (globalThis.orvaneLaunch as { scene?: unknown } | undefined)?.scene

interface AppLifecycle {
  launch: () => void
  show: () => void
  hide: () => void
  exit: () => void
  /** Runs when a link was tapped while the app was in the foreground. `takeLaunchArguments` returns the link. */
  openLink: () => void
}

/** Runs `launch` once, then `show` and `hide` whenever the app changes between foreground and background. */
export async function startLifecycle({ launch, show, hide, exit, openLink }: AppLifecycle) {
  if (Capacitor.isNativePlatform()) {
    await watchNativeApp(openLink)
  } else {
    document.addEventListener('visibilitychange', () => {
      isInForeground.value = document.visibilityState !== 'hidden'
    })
  }
  window.addEventListener('pagehide', exit)

  launch()
  if (isInForeground.value) show()
  watch(isInForeground, isForeground => (isForeground ? show() : hide()), { flush: 'sync' })
}

/** Keeps `isInForeground` and `pendingLaunchArguments` up to date in an installed app. */
async function watchNativeApp(openLink: () => void) {
  const startLink = wasReloaded() ? undefined : (await withPluginTimeout(NativeApp.getLaunchUrl()))?.url
  pendingLaunchArguments ??= startLink
  /** Some phones report the link that started the app twice. After a time in the background, the same link is new. */
  let repeatedLink = startLink

  const setForeground = (isActive: boolean) => {
    if (!isActive) repeatedLink = undefined
    isInForeground.value = isActive
  }
  // On an iPhone, `appStateChange` also fires for system dialogs, such as the one for the clipboard.
  if (Capacitor.getPlatform() === 'ios') {
    void NativeApp.addListener('pause', () => setForeground(false))
    void NativeApp.addListener('resume', () => setForeground(true))
  } else void NativeApp.addListener('appStateChange', ({ isActive }) => setForeground(isActive))

  void NativeApp.addListener('appUrlOpen', ({ url }) => {
    if (url === repeatedLink) {
      repeatedLink = undefined
      return
    }
    pendingLaunchArguments = url
    if (isInForeground.value) openLink()
  })
}

/** A phone with little memory drops the page and reloads it. The link that started the app was already opened then. */
const wasReloaded = () =>
  performance.getEntriesByType('navigation').some(entry => 'type' in entry && entry.type === 'reload')

/** Closes the app on Android, when Back has nothing more to close. */
export const exitApp = () => NativeApp.exitApp()
