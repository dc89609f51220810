import { defineAsyncComponent, onMounted, shallowRef } from 'vue'
import type { Component } from 'vue'
import { showLoading, showModal, toast } from '@/platform/feedback'
import { whenIdle } from '@/platform/idle'
import { isOnline } from '@/platform/network'
import { isOutdated, startNewVersion } from '@/platform/newVersion'
import { topPage } from '@/platform/pages'
import type { Page } from '@/platform/pages'

/** In ms. What comes sooner needs no cover. */
const LATE = 400
/** In ms, before the second try; each further one waits twice as long. */
const PAUSE = 3000

/**
 * Brings code that a tap needs now. Answers nothing when it didn't come, and the person knows why; the next tap tries
 * again. Nor does it when they have left the page meanwhile.
 */
export async function bringPart<Part>(load: () => Promise<Part>) {
  const page = topPage()
  let uncover = () => {}
  const late = setTimeout(() => { uncover = showLoading(undefined, page) }, LATE)
  try {
    const part = await load()
    return page === topPage() ? part : undefined
  } catch (error) {
    console.warn('[parts] something could not be loaded', error)
    if (await isOutdated()) void offerNewVersion(page)
    else toast('加载失败，请检查网络后重试')
  } finally {
    clearTimeout(late)
    uncover()
  }
}

async function offerNewVersion(page?: Page) {
  const { confirm } = await showModal({ title: '有新版本了', content: '更新后会回到这一页', confirmText: '更新', page })
  if (confirm) startNewVersion()
}

/** Brings code that nobody has asked for, and tries until it is there. */
export async function awaitPart<Part>(load: () => Promise<Part>): Promise<Part> {
  for (let pause = PAUSE; ; pause *= 2) {
    try {
      return await load()
    } catch (error) {
      console.warn('[parts] something is still missing', error)
    }
    do await new Promise((resolve) => { setTimeout(resolve, pause) })
    while (!await isOnline())
  }
}

/** A view that comes by itself, when it has something to say. */
export const laterView = <View extends Component>(load: () => Promise<{ default: View }>) => defineAsyncComponent(() => awaitPart(load))

/**
 * A sheet that nobody waits for who only reads: its code comes when the page is quiet, at the latest with the first tap.
 * With `lazy` it comes only then.
 *
 *   const editor = useSheet(() => import('./Editor.vue'))
 *   const edit = async () => { open.value = await editor.isThere() }
 *   <component :is="editor.view.value" v-if="editor.view.value" v-model:open="open" />
 */
export function useSheet<View extends Component>(load: () => Promise<{ default: View }>, { lazy = false } = {}) {
  const view = shallowRef<View>()
  const bring = async () => view.value ??= (await load()).default

  if (!lazy) onMounted(() => whenIdle(() => bring().catch(() => { /* the first tap asks again */ })))

  return {
    view,
    /** Answers whether it is there; if not, the person has been told. */
    isThere: async () => Boolean(view.value ?? await bringPart(bring)),
  }
}
