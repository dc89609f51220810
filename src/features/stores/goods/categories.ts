import { getCategoryList } from '@/api/goods'
import type { GoodsCategory } from '@/api/goods'
import type { Option } from '@/ui/option'

/** Categories hardly ever change, so they are loaded once. */
let categoryTree: Promise<GoodsCategory[]> | undefined

function loadCategoryTree() {
  categoryTree ??= getCategoryList().then(({ data }) => data.list)
  categoryTree.catch(() => {
    categoryTree = undefined
  })
  return categoryTree
}

const toOption = ({ store_category_id, cate_name }: GoodsCategory): Option => ({
  value: store_category_id,
  label: cate_name,
})

/** The category with this id, after its parents. Empty if there is none. */
function findPath(categories: readonly GoodsCategory[], id: unknown): GoodsCategory[] {
  for (const category of categories) {
    if (category.store_category_id === id) return [category]
    const path = findPath(category.children ?? [], id)
    if (path.length) return [category, ...path]
  }
  return []
}

/**
 * Loads the top categories, or those within `parent`, for `CascaderSheet`, which also shows categories level by level.
 */
export async function loadCategories(parent?: Option): Promise<readonly Option[]> {
  const tree = await loadCategoryTree()
  const categories = parent ? (findPath(tree, parent.value).at(-1)?.children ?? []) : tree
  return categories.map(toOption)
}

/** A category with its parents, from the top level down. */
export const findCategoryPath = async (id: number) => findPath(await loadCategoryTree(), id).map(toOption)
