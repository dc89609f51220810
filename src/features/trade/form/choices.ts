import { getTradeCategories } from '@/api/trade'
import { loadRegions } from '@/domain/orders/regions'
import type { Option } from '@/ui/option'

/** The top categories, or the subcategories of `parent`. Empty if that category no longer exists. */
export async function loadCategories(parent?: Option): Promise<readonly Option[]> {
  const topCategories = await fetchCategories()
  if (!parent) return topCategories
  return topCategories.some(({ value }) => value === parent.value) ? fetchCategories(parent.value) : []
}

const fetchCategories = async (pid?: string | number) =>
  (await getTradeCategories(pid)).data.map(({ id, category }) => ({ value: id, label: category }))

/** The provinces, or the cities of `parent`. Empty if that province no longer exists. */
export async function loadCities(parent?: Option): Promise<readonly Option[]> {
  const provinces = await loadRegions()
  if (!parent) return provinces
  return provinces.some(({ value }) => value === parent.value) ? loadRegions(parent) : []
}

/**
 * The saved options of both levels, such as province and city, as far as they still exist. `load` is `loadCategories`
 * or `loadCities`.
 */
export async function findSavedChoices(
  load: (parent?: Option) => Promise<readonly Option[]>,
  matchesTop: (option: Option) => boolean,
  matchesChild: (option: Option) => boolean,
) {
  const top = (await load()).find(matchesTop)
  const child = top && (await load(top)).find(matchesChild)
  return [top, child].filter(option => option !== undefined)
}
