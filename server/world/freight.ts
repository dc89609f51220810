import type { FreightRule, FreightTemplate } from '@/api/goodsAdmin'
import type { World } from '.'
import type { Product } from './goods'
import { ownGoodsOf } from './ownGoods'
import { state } from './state'
import { timeText } from './time'

type OwnFreight = FreightTemplate & { mer_id: number }

const rule = (names: Record<number, string>, first_price: number, more_price = 0): FreightRule => ({
  areas: Object.entries(names).map(([id, name]) => ({ id: Number(id), name })),
  first: 1,
  first_price: first_price.toFixed(2),
  more: 1,
  more_price: more_price.toFixed(2),
})

const farAway = { 540000: '西藏自治区', 650000: '新疆维吾尔自治区' }

export const freightTemplatesOf = state('freight templates', (world): OwnFreight[] => [{
  mer_id: 7,
  temp_id: 1,
  name: '现货包邮',
  info: '杭州仓发货，当日 16:00 前付款当日发出。',
  type: 1,
  region: [rule({}, 0), rule(farAway, 60)],
  appoint: 0,
  free: [],
  undelivery: 0,
  undelivery_areas: [],
  create_time: timeText(world.begun),
}, {
  mer_id: 7,
  temp_id: 2,
  name: '整机物流',
  info: '木箱包装，送货上楼另议。',
  type: 0,
  region: [rule({}, 180, 120)],
  appoint: 1,
  free: [{ id: 330000, name: '浙江省' }],
  undelivery: 1,
  undelivery_areas: Object.entries(farAway).map(([id, name]) => ({ id: Number(id), name })),
  create_time: timeText(world.begun),
}]).of

const cents = (yuan: string) => Math.round(Number(yuan) * 100)

function priceOf({ type, region }: FreightTemplate, among: (rule: FreightRule) => boolean, count: number) {
  const found = region.find(among) ?? region.find(({ areas }) => !areas.length) ?? region[0]
  if (!found) return 0
  const further = type === 0 ? Math.ceil(Math.max(0, count - found.first) / Math.max(1, found.more)) : 0
  return cents(found.first_price) + further * cents(found.more_price)
}

const templateOf = (world: World, product: Product) => freightTemplatesOf(world).find(({ temp_id }) => temp_id === ownGoodsOf(world, product).temp_id)

/** Freight to a province in cents. Undefined if the shop doesn't deliver there. */
export function freightFor(world: World, product: Product, province = '', count = 1): number | undefined {
  const template = templateOf(world, product)
  if (!template) return product.postage
  const isIn = (areas: readonly { name: string }[]) => areas.some(({ name }) => name === province)
  const isNamed = template.region.some(({ areas }) => isIn(areas))
  if (province && (template.undelivery === 2 ? !isNamed : template.undelivery === 1 && isIn(template.undelivery_areas))) return undefined
  if (template.appoint && isIn(template.free)) return 0
  return priceOf(template, ({ areas }) => isIn(areas), count)
}

/** Whether freight depends on the province. */
export function isFreightRegional(world: World, product: Product) {
  const template = templateOf(world, product)
  return template !== undefined && (template.region.length > 1 || (template.appoint === 1 && template.free.length > 0) || template.undelivery !== 0)
}

/** Whether freight is free for all buyers. */
export function isFreeShipping(world: World, product: Product) {
  const template = templateOf(world, product)
  if (!template) return !product.postage
  return template.region.every(({ first_price, more_price }) => !cents(first_price) && (template.type !== 0 || !cents(more_price)))
}
