import { getllst, getRecommendlist, getrlst } from '@/api/feed'
import type { MallCategory } from '@/api/feed'
import type { GoodsPage } from '@/api/goods'

export interface Category {
  id: string
  name: string
}

export const RECOMMENDED: Category = { id: 'recommend', name: '推荐' }
const BEST_SELLING: Category = { id: 'other_hot', name: '其他热门商品' }

/** The server's categories, between the recommended products and the best-selling ones. */
export const readCategories = (records: readonly MallCategory[]): Category[] => [
  RECOMMENDED,
  ...records.filter(({ id }) => id).map(({ id, cate_name }) => ({ id: String(id), name: cate_name })),
  BEST_SELLING,
]

interface Paging {
  page: number
  limit: number
}

const fetchBestSelling = async (paging: Paging) => (await getllst(paging)).data

interface CategoryPage extends GoodsPage {
  /** The first page of the category couldn't be loaded: these are the best-selling products instead. */
  extra?: 'best-selling'
}

/** `isKnown`: the page shows earlier products of this category, which are better than the best-selling ones. */
export async function fetchGoods(id: string, paging: Paging, isKnown: boolean): Promise<CategoryPage> {
  if (id === BEST_SELLING.id) return fetchBestSelling(paging)
  // `getrlst`: the products of a category.
  const fetchPage = () => (id === RECOMMENDED.id ? getRecommendlist(paging) : getrlst({ id, ...paging }))
  if (paging.page > 1 || isKnown) return (await fetchPage()).data
  try {
    return (await fetchPage()).data
  } catch (error) {
    const bestSelling = await fetchBestSelling(paging).catch(() => undefined)
    if (!bestSelling) throw error
    return { ...bestSelling, extra: 'best-selling' }
  }
}
