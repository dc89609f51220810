import { getTradeCategories } from '@/api/trade'
import { loadRegions } from '@/domain/orders/regions'
import type { Option } from '@/ui/option'

/** Top categories, and what is in one; nothing follows that. */
export async function loadCategories(within?: Option): Promise<readonly Option[]> {
  const tops = await categoriesIn()
  if (!within) return tops
  return tops.some(({ value }) => value === within.value) ? categoriesIn(within.value) : []
}

const categoriesIn = async (pid?: string | number) => (await getTradeCategories(pid)).data.map(({ id, category }) => ({ value: id, label: category }))

/** Provinces, and the cities of one. */
export async function loadCities(within?: Option): Promise<readonly Option[]> {
  const provinces = await loadRegions()
  if (!within) return provinces
  return provinces.includes(within) || provinces.some(({ value }) => value === within.value) ? loadRegions(within) : []
}

/** The two choices that a listing was saved with, as far as they can still be chosen. */
export async function findChain(load: (within?: Option) => Promise<readonly Option[]>, first: (option: Option) => boolean, second: (option: Option) => boolean) {
  const top = (await load()).find(first)
  const child = top && (await load(top)).find(second)
  return [top, child].filter(option => option !== undefined)
}
