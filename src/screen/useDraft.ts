import { computed, ref, watch } from 'vue'
import { feedback, showModal, toast } from '@/platform/feedback'
import { onLeaveAttempt } from '@/platform/pages'
import { personal } from '@/session/personalStore'
import { useClosePage } from './useClosePage'

interface Draft<Fields> {
  id: string
  fields: Fields
}

/**
 * What was typed outlives a phone call, a dead battery and a page that was loaded anew. Who goes back on purpose is asked,
 * and leaves nothing behind.
 */
export function useDraft<Fields extends object>(key: string, id: string, fields: Fields) {
  const kept = personal(key)
  const start = JSON.stringify(fields)
  const closePage = useClosePage()
  const former = kept.getRecord<Draft<Fields>>()
  if (former?.id === id && former.fields) {
    Object.assign(fields, former.fields)
    toast('已恢复上次填写的内容')
  }

  const now = computed(() => JSON.stringify(fields))
  const done = ref(false)
  watch(now, () => {
    if (!done.value) kept.set({ id, fields } satisfies Draft<Fields>)
  })

  function forget() {
    done.value = true
    kept.remove()
  }

  async function ask() {
    const { confirm } = await showModal({ content: '返回后，填写的内容不会保留', cancelText: '继续填写', confirmText: '不保留', danger: true })
    if (!confirm) return
    forget()
    closePage()
  }

  onLeaveAttempt(() => {
    // While it is being sent it is also kept, until it has arrived.
    if (done.value || now.value === start || feedback.loading.length) return true
    void ask()
    return false
  })

  return { forget }
}
