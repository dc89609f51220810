import { computed, ref, watch } from 'vue'
import { getrecommend } from '@/api/feed'
import { useLoad } from '@/screen/useLoad'
import { screenSnapshot } from '@/session/screenSnapshot'
import { readCategories, RECOMMENDED } from './categories'
import type { Category } from './categories'

const snapshot = screenSnapshot<readonly Category[]>('mall_categories')

/** The mall's categories, and the chosen one. Starts with the stored ones of the last run. */
export function useCategories() {
  const stored = snapshot.get() ?? [RECOMMENDED]
  const loaded = useLoad(async () => ({ data: readCategories((await getrecommend()).data) }), { lazy: true })
  const all = computed(() => loaded.data ?? stored)
  const chosen = ref(RECOMMENDED.id)

  watch(all, (now) => {
    snapshot.set(now)
    if (!now.some(({ id }) => id === chosen.value)) chosen.value = RECOMMENDED.id
  })

  return { chosen, options: computed(() => all.value.map(({ id, name }) => ({ value: id, label: name }))), loaded }
}
