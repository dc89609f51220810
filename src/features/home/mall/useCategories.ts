import { computed, ref, watch } from 'vue'
import { getrecommend } from '@/api/feed'
import { useLoad } from '@/screen/useLoad'
import { screenSnapshot } from '@/session/screenSnapshot'
import { readCategories, RECOMMENDED } from './categories'
import type { Category } from './categories'

const last = screenSnapshot<readonly Category[]>('mall_categories')

/** The mall's categories, and the chosen one. Starts with the stored ones of the last run. */
export function useCategories() {
  const former = last.get() ?? [RECOMMENDED]
  const told = useLoad(async () => ({ data: readCategories((await getrecommend()).data) }), { lazy: true })
  const all = computed(() => told.data ?? former)
  const chosen = ref(RECOMMENDED.id)

  watch(all, (now) => {
    last.set(now)
    if (!now.some(({ id }) => id === chosen.value)) chosen.value = RECOMMENDED.id
  })

  return { chosen, options: computed(() => all.value.map(({ id, name }) => ({ value: id, label: name }))), told }
}
