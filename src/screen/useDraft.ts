import { computed, ref, watch } from 'vue'
import { feedback, showModal, toast } from '@/platform/feedback'
import { onLeaveAttempt } from '@/platform/pages'
import { personal } from '@/session/personalStore'
import { useClosePage } from './useClosePage'

interface Draft<Fields> {
  id: string
  fields: Fields
  /** What the form had begun with, as JSON. */
  start?: string
}

/**
 * What was typed outlives a phone call, a dead battery and a page that was loaded anew. Who goes back on purpose is asked,
 * and leaves nothing behind. Where the fields are still to be filled, `waits` has it wait for `begin`. `forgotten` runs
 * when the draft goes, for what the form keeps besides.
 */
export function useDraft<Fields extends object>(key: string, id: string, fields: Fields, { waits = false, forgotten }: { waits?: boolean, forgotten?: () => void } = {}) {
  const kept = personal(key)
  const closePage = useClosePage()
  const findKept = () => {
    const draft = kept.getRecord<Draft<Fields>>()
    return draft?.id === id ? draft : undefined
  }

  /** Only what was typed: the rest may have been saved anew since, from another phone. */
  function findTyped({ fields: former, start = '{}' }: Draft<Fields>) {
    const before = JSON.parse(start) as Partial<Fields>
    return Object.fromEntries(Object.entries(former).filter(([name, value]) => JSON.stringify(value) !== JSON.stringify(before[name as keyof Fields])))
  }

  const now = computed(() => JSON.stringify(fields))
  const start = ref<string>()
  const done = ref(false)

  function begin() {
    start.value = now.value
    const former = findKept()
    if (!former) return
    Object.assign(fields, findTyped(former))
    if (now.value !== start.value) toast('已恢复上次填写的内容')
  }
  if (!waits) begin()

  watch(now, (typed) => {
    if (start.value === undefined || done.value) return
    if (typed !== start.value || findKept()) kept.set({ id, fields, start: start.value } satisfies Draft<Fields>)
  })

  function forget() {
    done.value = true
    kept.remove()
    forgotten?.()
  }

  /** The question may still wait in line when Back is pressed again. */
  let isAsking = false
  async function ask() {
    if (isAsking) return
    isAsking = true
    const { confirm } = await showModal({ content: '返回后，填写的内容不会保留', cancelText: '继续填写', confirmText: '不保留', danger: true })
    isAsking = false
    if (!confirm) return
    forget()
    closePage()
  }

  onLeaveAttempt(() => {
    // While it is being sent it is also kept, until it has arrived.
    if (done.value || start.value === undefined || now.value === start.value || feedback.loading.length) return true
    void ask()
    return false
  })

  return { begin, forget }
}
