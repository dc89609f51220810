import { getTradeCategories } from '@/api/trade'
import { loadRegions } from '@/domain/orders/regions'
import type { Option } from '@/ui/option'

/** The top categories, or the subcategories of one. */
export async function loadCategories(parent?: Option): Promise<readonly Option[]> {
  const tops = await categoriesIn()
  if (!parent) return tops
  return tops.some(({ value }) => value === parent.value) ? categoriesIn(parent.value) : []
}

const categoriesIn = async (pid?: string | number) => (await getTradeCategories(pid)).data.map(({ id, category }) => ({ value: id, label: category }))

/** The provinces, or the cities of one. */
export async function loadCities(parent?: Option): Promise<readonly Option[]> {
  const provinces = await loadRegions()
  if (!parent) return provinces
  return provinces.includes(parent) || provinces.some(({ value }) => value === parent.value) ? loadRegions(parent) : []
}

/** The saved choices of both levels, as far as they still exist. */
export async function findChain(load: (parent?: Option) => Promise<readonly Option[]>, first: (option: Option) => boolean, second: (option: Option) => boolean) {
  const top = (await load()).find(first)
  const child = top && (await load(top)).find(second)
  return [top, child].filter(option => option !== undefined)
}
