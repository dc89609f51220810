import { computed, ref } from 'vue'
import type { ManagedMessage } from './managedMessage'

/**
 * The messages that are selected for deletion. `areAllSelected` is true if all visible messages are selected that may
 * be deleted. Setting it selects or deselects these, and leaves messages alone that a search hides.
 */
export function useMessageSelection(getVisibleMessages: () => readonly ManagedMessage[]) {
  const selectedIds = ref<string[]>([])
  const deletableIds = computed(() =>
    getVisibleMessages()
      .filter(({ canDelete }) => canDelete)
      .map(({ id }) => id),
  )
  const areAllSelected = computed({
    get: () => deletableIds.value.length > 0 && deletableIds.value.every(id => selectedIds.value.includes(id)),
    set(selectsAll) {
      if (selectsAll) selectedIds.value = [...new Set([...selectedIds.value, ...deletableIds.value])]
      else selectedIds.value = selectedIds.value.filter(id => !deletableIds.value.includes(id))
    },
  })
  return { selectedIds, areAllSelected }
}
