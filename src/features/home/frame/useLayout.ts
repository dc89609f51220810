import { computed, reactive, watch } from 'vue'
import { getDiy } from '@/api/decoration'
import type { DecorationLayout } from '@/api/decoration'
import { storeFooter, plainLayout, readLayout } from '@/domain/decoration/layout'
import type { Layout } from '@/domain/decoration/layout'
import { toast } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { useLoad } from '@/screen/useLoad'
import { getErrorMessage } from '@/session/errors'

const LAYOUT_KEY = 'tab_layout'

/**
 * The operators' layout for the tabs. Shows the stored one of the last run until the server replies, or if the request
 * fails. With a `layoutId`, shows a preview of that layout, and stores nothing.
 */
export function useLayout(layoutId = '') {
  const isPreview = layoutId !== ''
  const storedLayout = isPreview ? undefined : storage.getRecord<DecorationLayout>(LAYOUT_KEY)
  const fetchLayout = () => getDiy(layoutId || 0) // 0: the current layout
  const loadState = useLoad(fetchLayout, {
    // Without a reply, the error is a plain text (`NO_EFFECT_ERROR`). Then the tab's list shows the failure.
    onFailure: error => {
      if (!storedLayout && typeof error !== 'string') toast(getErrorMessage(error))
    },
  })

  watch(
    () => loadState.data,
    layout => {
      if (!layout || isPreview) return
      storeFooter(layout)
      storage.set(LAYOUT_KEY, layout)
    },
  )

  // Missing fields get default values, not those of the previous layout. Otherwise a festival's background would stay.
  const current = computed<Layout>(() => {
    const layout = loadState.data ?? storedLayout
    return layout ? readLayout(layout) : plainLayout
  })
  return reactive({ current, initialLoading: computed(() => !storedLayout && loadState.initialLoading), loadState })
}
