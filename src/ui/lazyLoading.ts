import { defineAsyncComponent, onMounted, shallowRef } from 'vue'
import type { Component } from 'vue'
import { showLoading, showModal, toast } from '@/platform/feedback'
import { whenIdle } from '@/platform/idle'
import { isOnline } from '@/platform/network'
import { hasNewVersion, reloadApp } from '@/platform/newVersion'
import { topPage } from '@/platform/pages'
import type { Page } from '@/platform/pages'
import { wait } from '@/platform/wait'

/** Milliseconds. A faster load needs no cover. */
const LOADING_DELAY = 400
/** Milliseconds before the second attempt. The delay doubles each time. */
const RETRY_DELAY = 3000

/**
 * Loads code that a tap needs. Returns nothing after a failure, which is shown to the user, or if they have left the
 * page. The next tap tries again.
 */
export async function loadOnTap<Part>(load: () => Promise<Part>) {
  const page = topPage()
  let hideLoading = () => {}
  const loadingTimer = setTimeout(() => {
    hideLoading = showLoading(undefined, page)
  }, LOADING_DELAY)
  try {
    const part = await load()
    return page === topPage() ? part : undefined
  } catch (error) {
    console.warn('[parts] code could not be loaded', error)
    if (await hasNewVersion()) void offerNewVersion(page)
    else toast('加载失败，请检查网络后重试')
  } finally {
    clearTimeout(loadingTimer)
    hideLoading()
  }
}

async function offerNewVersion(page?: Page) {
  const { confirm } = await showModal({ title: '有新版本了', content: '更新后会回到这一页', confirmText: '更新', page })
  if (confirm) reloadApp()
}

/** Loads code in the background, and repeats that until it succeeds. */
export async function loadWithRetries<Part>(load: () => Promise<Part>): Promise<Part> {
  for (let delay = RETRY_DELAY; ; delay *= 2) {
    try {
      return await load()
    } catch (error) {
      console.warn('[parts] code could not be loaded, and is loaded again later', error)
    }
    // While offline, waits again instead of trying.
    do await wait(delay)
    while (!(await isOnline()))
  }
}

/** A view that appears without a tap. */
export const lazyView = <View extends Component>(load: () => Promise<{ default: View }>) =>
  defineAsyncComponent(() => loadWithRetries(load))

/**
 * A sheet whose code loads when the page is idle, or with the first tap if that comes sooner. With `lazy`, it loads
 * only with the first tap.
 *
 *   const editor = useLazySheet(() => import('./Editor.vue'))
 *   const edit = async () => { open.value = await editor.ensureLoaded() }
 *   <component :is="editor.view.value" v-if="editor.view.value" v-model:open="open" />
 */
export function useLazySheet<View extends Component>(load: () => Promise<{ default: View }>, { lazy = false } = {}) {
  const view = shallowRef<View>()
  const loadView = async () => (view.value ??= (await load()).default)

  /** After a failure the first tap tries again. */
  const loadAhead = () => loadView().catch(() => {})
  if (!lazy) onMounted(() => whenIdle(loadAhead))

  return {
    view,
    /** Resolves with whether the sheet is loaded. If not, the user has seen a message or left the page. */
    ensureLoaded: async () => Boolean(view.value ?? (await loadOnTap(loadView))),
  }
}
