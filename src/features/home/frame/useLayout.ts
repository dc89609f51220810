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

/** How the operators have set up the tabs. Until the answer comes, and without one, the last run's layout holds. */
export function useLayout(layoutId = '') {
  const isPreview = layoutId !== ''
  const last = isPreview ? undefined : storage.getRecord<DecorationLayout>(LAST)
  const told = useLoad(() => getDiy(layoutId || 0), {
    // That the line is down is told by the list below.
    onFailure: (error) => { if (!last && typeof error !== 'string') toast(getErrorMessage(error)) },
  })

  watch(() => told.data, (layout) => {
    if (!layout || isPreview) return
    keepFooter(layout)
    storage.set(LAST, layout)
  })

  // What it doesn't say is plain: the ground of a festival ends with it.
  const shown = computed<Layout>(() => {
    const layout = told.data ?? last
    return layout ? readLayout(layout) : plainLayout
  })
  return reactive({ shown, waiting: computed(() => !last && told.waiting), told })
}
