import { computed, ref } from 'vue'
import type { ManagedMessage } from './managedMessage'

/** The messages selected for deletion. "All" means all visible ones that may be deleted. */
export function useMarks(shown: () => readonly ManagedMessage[]) {
  const marked = ref<string[]>([])
  const possible = computed(() => shown().filter(({ canDelete }) => canDelete).map(({ id }) => id))
  const all = computed({
    get: () => possible.value.length > 0 && possible.value.every(id => marked.value.includes(id)),
    set(every) {
      const others = marked.value.filter(id => !possible.value.includes(id))
      marked.value = every ? [...marked.value, ...possible.value.filter(id => !marked.value.includes(id))] : others
    },
  })
  return { marked, all }
}
