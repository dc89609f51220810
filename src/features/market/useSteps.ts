import { computed, reactive, ref } from 'vue'

/** Shows a list that has arrived whole, some rows at a time. How many are shown outlives a new list. */
export function useSteps<Item>(all: () => readonly Item[], step: number) {
  const count = ref(step)
  const hasMore = computed(() => count.value < all().length)
  return reactive({
    shown: computed(() => all().slice(0, count.value)),
    hasMore,
    more: () => { if (hasMore.value) count.value += step },
  })
}
