import { computed, reactive, watch } from 'vue'
import { getDiy } from '@/api/decoration'
import type { DecorationLayout } from '@/api/decoration'
import { keepFooter, plainLayout, readLayout } from '@/domain/decoration/layout'
import type { Layout } from '@/domain/decoration/layout'
import { toast } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { useLoad } from '@/screen/useLoad'
import { getErrorMessage } from '@/session/errors'

const LAST = 'tab_layout'

/** The operators' layout for the tabs. The last one is stored, and used until the server responds or if that fails. */
export function useLayout(layoutId = '') {
  const isPreview = layoutId !== ''
  const last = isPreview ? undefined : storage.getRecord<DecorationLayout>(LAST)
  const loaded = useLoad(() => getDiy(layoutId || 0), {
    // A network failure is shown by the list below.
    onFailure: (error) => { if (!last && typeof error !== 'string') toast(getErrorMessage(error)) },
  })

  watch(() => loaded.data, (layout) => {
    if (!layout || isPreview) return
    keepFooter(layout)
    storage.set(LAST, layout)
  })

  // Missing fields get default values, so that a festival's background ends with its layout.
  const shown = computed<Layout>(() => {
    const layout = loaded.data ?? last
    return layout ? readLayout(layout) : plainLayout
  })
  return reactive({ shown, waiting: computed(() => !last && loaded.initialLoading), loaded })
}
