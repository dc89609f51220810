import type { MarketProduct } from '@/domain/market/product'
import { toast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'

/** Opens a product's page from a list or a search, which shows these figures until the latest ones are loaded. */
export function openProduct({ code, name, categoryCode, price, delta, rate, high, low }: MarketProduct, category = { code: '', name: '' }) {
  if (!code) return toast('产品信息获取失败')
  const its = categoryCode || category.code
  void openPage('/pages/trends/detail', { name, code, category: its, categoryCode: its, categoryName: category.name, price, delta, rate, high, low })
}
