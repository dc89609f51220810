import { ref, shallowRef, watch } from 'vue'
import type { Component } from 'vue'
import { toast } from '@/platform/feedback'
import { onNetworkChange } from '@/platform/network'
import { hasNewVersion, reloadApp } from '@/platform/newVersion'
import { loadNextScreens, loadScreen, needsLogin, signInFor } from '@/platform/pages'
import type { Page } from '@/platform/pages'
import { loadWithRetries } from './lazyLoading'

/**
 * Loads the code of a page's screen when the page is displayed for the first time. `notReadyReason` says why it has
 * none, in the words of `PageNotReady`.
 */
export function useScreen(page: Page, isDisplayed: () => boolean) {
  const { route } = page
  const screen = shallowRef<Component>()
  const notReadyReason = ref<'offline' | 'outdated' | 'guest'>()

  async function load() {
    notReadyReason.value = needsLogin(page.path) ? 'guest' : undefined
    if (notReadyReason.value) return signInFor(page.url)
    try {
      screen.value = await loadScreen(route)
      loadNextScreens(route)
    } catch (error) {
      console.warn(`[pages] ${route.file} could not be loaded`, error)
      notReadyReason.value = (await hasNewVersion()) ? 'outdated' : 'offline'
    }
  }

  /** For the button of `PageNotReady`. */
  async function retry() {
    if (notReadyReason.value === 'outdated') return reloadApp()
    await load()
    if (notReadyReason.value === 'offline') toast('网络连接失败，请检查网络设置')
  }

  // After a reload of the app, covered pages load only when the user returns to them.
  watch(
    isDisplayed,
    displayed => {
      if (displayed && !screen.value && !notReadyReason.value) void load()
    },
    { immediate: true },
  )

  // Loads again when the phone is back online, and from time to time. A file can also be missing while the network is
  // fine: a request got lost, or the operator is still copying a new version.
  watch(notReadyReason, (reason, _, onCleanup) => {
    if (reason !== 'offline') return
    let isWaiting = true
    const stopListening = onNetworkChange(online => {
      if (online) void load()
    })
    void loadWithRetries(() => loadScreen(route)).then(() => {
      if (isWaiting) void load()
    })
    onCleanup(() => {
      isWaiting = false
      stopListening()
    })
  })

  // A visitor has signed in.
  watch(
    () => notReadyReason.value === 'guest' && !needsLogin(page.path),
    hasSignedIn => {
      if (hasSignedIn) void load()
    },
  )

  return { screen, notReadyReason, retry }
}
