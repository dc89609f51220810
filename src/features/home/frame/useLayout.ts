import { computed, reactive, watch } from 'vue'
import { getDiy } from '@/api/decoration'
import type { DecorationLayout } from '@/api/decoration'
import { keepFooter, plainLayout, readLayout } from '@/domain/decoration/layout'
import type { Layout } from '@/domain/decoration/layout'
import { toast } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { usePart } from '@/screen/usePart'
import { getErrorMessage } from '@/session/errors'

const LAST = 'tab_layout'

/** How the operators have set up the tabs. Until the answer comes, and without one, the last run's layout holds. */
export function useLayout(layoutId = '') {
  const isPreview = layoutId !== ''
  const last = isPreview ? undefined : storage.getRecord<DecorationLayout>(LAST)
  const answer = usePart(async () => (await getDiy(layoutId || 0)).data, (error) => {
    // That the line is down is told by the list below.
    if (!last && typeof error !== 'string') toast(getErrorMessage(error))
  })
  void answer.load()

  watch(() => answer.data, (layout) => {
    if (!layout || isPreview) return
    keepFooter(layout)
    storage.set(LAST, layout)
  })

  const shown = computed<Layout>((former = plainLayout) => {
    const layout = answer.data ?? last
    return layout ? readLayout(layout, former) : former
  })
  return reactive({ shown, waiting: computed(() => !last && answer.waiting), retry: answer.retry })
}
