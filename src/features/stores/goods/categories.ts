import { getCategoryList } from '@/api/goods'
import type { GoodsCategory } from '@/api/goods'
import type { Option } from '@/ui/option'

/** Categories hardly ever change, so they are loaded once. */
let categoryTree: Promise<GoodsCategory[]> | undefined

function loadAll() {
  categoryTree ??= getCategoryList().then(({ data }) => data.list)
  categoryTree.catch(() => { categoryTree = undefined })
  return categoryTree
}

const toOption = ({ store_category_id, cate_name }: GoodsCategory): Option => ({ value: store_category_id, label: cate_name })

function findPath(categories: readonly GoodsCategory[], id: unknown): GoodsCategory[] {
  for (const category of categories) {
    if (category.store_category_id === id) return [category]
    const path = findPath(category.children ?? [], id)
    if (path.length) return [category, ...path]
  }
  return []
}

/** Loads the categories within a category, for `RegionSheet`. */
export async function loadCategories(parent?: Option): Promise<readonly Option[]> {
  const all = await loadAll()
  return (parent ? findPath(all, parent.value).at(-1)?.children ?? [] : all).map(toOption)
}

/** A category, after its parent categories. */
export const findCategory = async (id: number) => findPath(await loadAll(), id).map(toOption)
