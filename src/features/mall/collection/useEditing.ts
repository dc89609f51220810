import { computed, ref } from 'vue'
import type { PagedList } from '@/screen/usePagedList'
import { useTask } from '@/screen/useTask'
import { showModal, toast } from '@/platform/feedback'

/** Takes things out of a list that somebody keeps: one after the other is ticked, or all, and they go together. */
export function useEditing<Item>(list: PagedList<Item>, idOf: (item: Item) => string, { remove, question, verb }: {
  remove: (ids: string[]) => Promise<unknown>
  question: string
  /** On the red button. */
  verb: string
}) {
  const editing = ref(false)
  const ticked = ref(new Set<string>())
  const ids = computed(() => list.items.map(idOf))
  const isAll = computed(() => ids.value.length > 0 && ids.value.every(id => ticked.value.has(id)))

  function tick(id: string, on: boolean) {
    if (on) ticked.value.add(id)
    else ticked.value.delete(id)
  }

  const removal = useTask(async () => {
    const chosen = ids.value.filter(id => ticked.value.has(id))
    if (!chosen.length) return toast('请先选择商品')
    if (!(await showModal({ content: question, confirmText: verb, danger: true })).confirm) return
    await remove(chosen)
    ticked.value.clear()
    await list.refresh()
    if (!list.items.length) editing.value = false
  })

  return {
    editing,
    ticked,
    isAll,
    tick,
    tickAll: (on: boolean) => ids.value.forEach(id => tick(id, on)),
    removal,
  }
}
