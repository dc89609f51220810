import type { SupplyCardType } from '@/api/supply'
import { refuse, textOf } from '../routes'
import type { Fields } from '../routes'
import type { World } from '../world'
import { cardKinds, isCardKind } from '../world/cardKinds'
import type { CardContent } from '../world/supply'
import { findModel } from './categories'

const units: Record<string, string> = { GPU: '张', 内存: '条', 硬盘: '块', CPU: '颗', 网卡: '张' }

export function readClass(world: World, kind: SupplyCardType, body: Fields) {
  if (cardKinds[kind].isMarket) {
    const [category, model] = [textOf(body.market_category_name), textOf(body.market_product_name)]
    if (!category || !body.market_category_code) refuse('请选择品类')
    if (!model || !body.market_product_code) refuse('请选择型号')
    return { category, model }
  }
  return findModel(world, body.category_id)
}

function readPrice(price: string) {
  if (!price) refuse('请输入价格')
  return Number(price) <= 0 ? refuse('价格须大于0') : price
}

/** Missing fields stay unchanged. */
export function readContent(kind: SupplyCardType, body: Fields, before: Pick<CardContent, 'category' | 'model'> & Partial<CardContent>): CardContent {
  const readText = (name: string, known?: string) => body[name] === undefined ? known ?? '' : textOf(body[name])
  const digits = Number(readText('quantity', before.quantity).replace(/\D/g, '')) || refuse('请输入数量')
  const unit = /整机|服务器/.test(before.model) ? '台' : before.quantity?.replace(/^\d+/, '') ?? units[before.category] ?? '件'
  const services = body.service_flags ?? before.services ?? []
  const details = {
    price: () => ({ price: readPrice(readText('price', before.price)), tax: readText('tax_type', before.tax) }),
    invoice: () => ({ invoice: readText('invoice_type', before.invoice) }),
    delivery: () => ({ delivery: readText('delivery_type', before.delivery) }),
    origin: () => ({ origin: readText('source_place', before.origin) }),
    condition: () => ({ condition: readText('condition_type', before.condition) }),
    services: () => ({ services: Array.isArray(services) ? services.map(String) : textOf(services).split('、').filter(Boolean) }),
  }
  const { isMarket, tells } = cardKinds[kind]
  return Object.assign(
    { ...before, quantity: digits + unit, description: readText('description', before.description) },
    isMarket && { condition: readText('product_status', before.condition) },
    ...Object.entries(details).flatMap(([name, read]) => name in tells ? read() : []),
  ) as CardContent
}

export const readDays = (body: Fields, otherwise = 1) => [1, 3, 5, 7, 30].includes(Number(body.valid_days)) ? Number(body.valid_days) : otherwise

export const readKind = (body: Fields) => {
  const kind = textOf(body.card_type ?? body.post_type)
  return isCardKind(kind) ? kind : refuse('卡片类型错误')
}
