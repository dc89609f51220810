import { computed, reactive, ref } from 'vue'

/** Shows the first rows of a loaded list, and more on request. Their number stays when the list is reloaded. */
export function useShowMore<Item>(getItems: () => readonly Item[], stepSize: number) {
  const visibleCount = ref(stepSize)
  const hasMore = computed(() => visibleCount.value < getItems().length)
  return reactive({
    visibleItems: computed(() => getItems().slice(0, visibleCount.value)),
    hasMore,
    showMore: () => {
      if (hasMore.value) visibleCount.value += stepSize
    },
  })
}
