import { computed, ref, watch } from 'vue'
import { getrecommend } from '@/api/feed'
import { storage } from '@/platform/storage'
import { useLoad } from '@/screen/useLoad'
import { readCategories, RECOMMENDED } from './categories'
import type { Category } from './categories'

const LAST = 'mall_categories'

/** The mall's categories, and the chosen one. Those of the last run stand there until the new ones come. */
export function useCategories() {
  const last = storage.get<Category[]>(LAST)
  const told = useLoad(async () => ({ data: readCategories((await getrecommend()).data) }), { lazy: true })
  const all = computed(() => told.data ?? (Array.isArray(last) ? last : [RECOMMENDED]))
  const chosen = ref(RECOMMENDED.id)

  watch(all, (now) => {
    storage.set(LAST, now)
    if (!now.some(({ id }) => id === chosen.value)) chosen.value = RECOMMENDED.id
  })

  return { chosen, options: computed(() => all.value.map(({ id, name }) => ({ value: id, label: name }))), told }
}
