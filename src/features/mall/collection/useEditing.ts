import { computed, ref } from 'vue'
import { showModal, toast } from '@/platform/feedback'
import { sendWithRetry } from '@/screen/optimisticToggle'
import type { PagedList } from '@/screen/usePagedList'
import { useTask } from '@/screen/useTask'

/** Edit mode of a list: the user selects items and removes them together. */
export function useEditing<Item>(list: PagedList<Item>, idOf: (item: Item) => string, { remove, verb }: {
  remove: (ids: string[]) => Promise<unknown>
  /** Text of the red button. */
  verb: string
}) {
  const editing = ref(false)
  const ticked = ref(new Set<string>())
  const ids = computed(() => list.items.map(idOf).filter(Boolean))
  const chosenIds = computed(() => ids.value.filter(id => ticked.value.has(id)))

  function tick(id: string, on: boolean) {
    if (on) ticked.value.add(id)
    else ticked.value.delete(id)
  }

  const removal = useTask(async () => {
    const removedIds = chosenIds.value
    if (!removedIds.length) return toast('请先选择')
    if (!(await showModal({ content: `确定${verb}所选的${removedIds.length}项吗？`, confirmText: verb, danger: true })).confirm) return
    await sendWithRetry(() => remove(removedIds))
    ticked.value.clear()
    await list.refresh()
    if (!list.items.length) editing.value = false
  }, `${verb}失败，请重试`)

  return {
    editing,
    ticked,
    count: computed(() => chosenIds.value.length),
    isAll: computed(() => chosenIds.value.length > 0 && chosenIds.value.length === ids.value.length),
    tick,
    tickAll: (on: boolean) => ids.value.forEach(id => tick(id, on)),
    removal,
  }
}
