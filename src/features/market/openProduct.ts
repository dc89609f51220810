import type { MarketProduct } from '@/domain/market/product'
import { toast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'

/**
 * Opens a product's page. It shows the prices of the list until the latest ones are loaded. `category` is that of the
 * list.
 */
export function openProduct(
  { code, name, categoryCode, price, delta, rate, high, low }: MarketProduct,
  category = { code: '', name: '' },
) {
  if (!code) return toast('产品信息获取失败')
  const productCategory = categoryCode || category.code
  // The page's address has two names for the category.
  void openPage('/pages/trends/detail', {
    name,
    code,
    category: productCategory,
    categoryCode: productCategory,
    categoryName: category.name,
    price,
    delta,
    rate,
    high,
    low,
  })
}
