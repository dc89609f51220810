import { computed, ref } from 'vue'
import { showModal, toast } from '@/platform/feedback'
import { sendWithRetry } from '@/screen/optimisticToggle'
import type { PagedList } from '@/screen/usePagedList'
import { useTask } from '@/screen/useTask'

interface BulkRemovalOptions {
  remove: (ids: string[]) => Promise<unknown>
  /** Text of the red button, such as 删除. */
  actionText: string
}

/** Edit mode of a list: the user selects items and removes them together. */
export function useBulkRemoval<Item>(
  list: PagedList<Item>,
  getId: (item: Item) => string,
  { remove, actionText }: BulkRemovalOptions,
) {
  const isEditing = ref(false)
  const checkedIds = ref(new Set<string>())
  /** Items without an id can't be removed. */
  const removableIds = computed(() => list.items.map(getId).filter(Boolean))
  /** Checked items that are still in the list. */
  const selectedIds = computed(() => removableIds.value.filter(id => checkedIds.value.has(id)))

  function setChecked(id: string, isChecked: boolean) {
    if (isChecked) checkedIds.value.add(id)
    else checkedIds.value.delete(id)
  }

  const removal = useTask(async () => {
    const removedIds = selectedIds.value
    if (!removedIds.length) return toast('请先选择')
    const answer = await showModal({
      content: `确定${actionText}所选的${removedIds.length}项吗？`,
      confirmText: actionText,
      cancelText: '再想想',
      danger: true,
    })
    if (!answer.confirm) return
    await sendWithRetry(() => remove(removedIds)) // removing twice does no harm
    checkedIds.value.clear()
    await list.refresh()
    if (!list.items.length) isEditing.value = false
  }, `${actionText}失败，请重试`)

  return {
    isEditing,
    checkedIds,
    selectedCount: computed(() => selectedIds.value.length),
    isAllSelected: computed(
      () => selectedIds.value.length > 0 && selectedIds.value.length === removableIds.value.length,
    ),
    setChecked,
    setAllChecked: (isChecked: boolean) => removableIds.value.forEach(id => setChecked(id, isChecked)),
    removal,
  }
}
