import { computed, reactive, ref } from 'vue'

/** Shows a complete list in steps of some rows. Their number stays when the list is replaced. */
export function useSteps<Item>(all: () => readonly Item[], step: number) {
  const count = ref(step)
  const hasMore = computed(() => count.value < all().length)
  return reactive({
    shown: computed(() => all().slice(0, count.value)),
    hasMore,
    more: () => { if (hasMore.value) count.value += step },
  })
}
