import { getCategoryList } from '@/api/goods'
import type { GoodsCategory } from '@/api/goods'
import type { Option } from '@/ui/option'

/** Categories hardly ever change, so they are loaded once. */
let known: Promise<GoodsCategory[]> | undefined

function loadAll() {
  known ??= getCategoryList().then(({ data }) => data.list)
  known.catch(() => { known = undefined })
  return known
}

const toOption = ({ store_category_id, cate_name }: GoodsCategory): Option => ({ value: store_category_id, label: cate_name })

function findPath(categories: readonly GoodsCategory[], id: unknown): GoodsCategory[] {
  for (const category of categories) {
    if (category.store_category_id === id) return [category]
    const below = findPath(category.children ?? [], id)
    if (below.length) return [category, ...below]
  }
  return []
}

/** Loads the categories within a category, for `RegionSheet`. */
export async function loadCategories(within?: Option): Promise<readonly Option[]> {
  const all = await loadAll()
  return (within ? findPath(all, within.value).at(-1)?.children ?? [] : all).map(toOption)
}

/** A category, after its parent categories. */
export const findCategory = async (id: number) => findPath(await loadAll(), id).map(toOption)
