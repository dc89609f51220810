import type { SupplyCardType } from '@/api/supply'
import { refuse, toTrimmedText } from '../routes'
import type { JsonObject } from '../routes'
import type { World } from '../world'
import { cardKinds, isCardKind } from '../world/cardKinds'
import type { CardContent } from '../world/supply'
import { findModel } from './categories'

/** Unit of the quantity, by category. */
const units: Record<string, string> = { GPU: '张', 内存: '条', 硬盘: '块', CPU: '颗', 网卡: '张' }

/** Inquiries name a product of the market, other cards a model of the category list. */
export function readModel(world: World, kind: SupplyCardType, body: JsonObject) {
  if (cardKinds[kind].usesMarketProducts) {
    const [category, model] = [toTrimmedText(body.market_category_name), toTrimmedText(body.market_product_name)]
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

/**
 * Reads the fields that this kind of card has. Those that the request lacks come from `previous`. For a new card, this
 * only contains the result of `readModel`.
 */
export function readContent(
  kind: SupplyCardType,
  body: JsonObject,
  previous: Pick<CardContent, 'category' | 'model'> & Partial<CardContent>,
): CardContent {
  const readText = (name: string, fallback?: string) =>
    body[name] === undefined ? (fallback ?? '') : toTrimmedText(body[name])
  const digits = Number(readText('quantity', previous.quantity).replace(/\D/g, '')) || refuse('请输入数量')
  const previousUnit = previous.quantity?.replace(/^\d+/, '') // 12张 → 张
  const unit = /整机|服务器/.test(previous.model) ? '台' : (previousUnit ?? units[previous.category] ?? '件')
  const services = body.service_flags ?? previous.services ?? []
  const readers = {
    price: () => ({ price: readPrice(readText('price', previous.price)), tax: readText('tax_type', previous.tax) }),
    invoice: () => ({ invoice: readText('invoice_type', previous.invoice) }),
    delivery: () => ({ delivery: readText('delivery_type', previous.delivery) }),
    origin: () => ({ origin: readText('source_place', previous.origin) }),
    condition: () => ({ condition: readText('condition_type', previous.condition) }),
    services: () => ({
      services: Array.isArray(services) ? services.map(String) : toTrimmedText(services).split('、').filter(Boolean),
    }),
  }
  const { usesMarketProducts, fieldLabels } = cardKinds[kind]
  const details = Object.entries(readers)
    .filter(([name]) => name in fieldLabels)
    .map(([, read]) => read())
  return Object.assign(
    { ...previous, quantity: digits + unit, description: readText('description', previous.description) },
    // An inquiry has no `details`. Its condition is in `product_status`.
    usesMarketProducts && { condition: readText('product_status', previous.condition) },
    ...details,
  ) as CardContent
}

export const readDays = (body: JsonObject, fallback = 1) =>
  [1, 3, 5, 7, 30].includes(Number(body.valid_days)) ? Number(body.valid_days) : fallback

export const readKind = (body: JsonObject) => {
  const kind = toTrimmedText(body.card_type ?? body.post_type)
  return isCardKind(kind) ? kind : refuse('卡片类型错误')
}
