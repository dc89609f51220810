import { getTradeCategories } from '@/api/trade'
import { loadRegions } from '@/domain/orders/regions'
import type { Option } from '@/ui/option'

/** The top categories, or the subcategories of one. */
export async function loadCategories(within?: Option): Promise<readonly Option[]> {
  const tops = await categoriesIn()
  if (!within) return tops
  return tops.some(({ value }) => value === within.value) ? categoriesIn(within.value) : []
}

const categoriesIn = async (pid?: string | number) => (await getTradeCategories(pid)).data.map(({ id, category }) => ({ value: id, label: category }))

/** The provinces, or the cities of one. */
export async function loadCities(within?: Option): Promise<readonly Option[]> {
  const provinces = await loadRegions()
  if (!within) return provinces
  return provinces.includes(within) || provinces.some(({ value }) => value === within.value) ? loadRegions(within) : []
}

/** The saved choices of both levels, as far as they still exist. */
export async function findChain(load: (within?: Option) => Promise<readonly Option[]>, first: (option: Option) => boolean, second: (option: Option) => boolean) {
  const top = (await load()).find(first)
  const child = top && (await load(top)).find(second)
  return [top, child].filter(option => option !== undefined)
}
