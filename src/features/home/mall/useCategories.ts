import { computed, ref, watch } from 'vue'
import { getrecommend } from '@/api/feed'
import { useLoad } from '@/screen/useLoad'
import { screenSnapshot } from '@/session/screenSnapshot'
import { readCategories, RECOMMENDED } from './categories'
import type { Category } from './categories'

const snapshot = screenSnapshot<readonly Category[]>('mall_categories')

async function fetchCategories() {
  const { data } = await getrecommend()
  return { data: readCategories(data) }
}

/**
 * The mall's categories, and the chosen one. Starts with the stored ones of the last run, until the page reloads
 * `loadState`.
 */
export function useCategories() {
  const storedCategories = snapshot.get() ?? [RECOMMENDED]
  const loadState = useLoad(fetchCategories, { lazy: true })
  const categories = computed(() => loadState.data ?? storedCategories)
  const chosenId = ref(RECOMMENDED.id)

  watch(categories, newCategories => {
    snapshot.set(newCategories)
    if (!newCategories.some(({ id }) => id === chosenId.value)) chosenId.value = RECOMMENDED.id
  })

  return {
    chosenId,
    options: computed(() => categories.value.map(({ id, name }) => ({ value: id, label: name }))),
    loadState,
  }
}
