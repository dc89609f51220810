import type { World } from '.'
import type { FreightRule, FreightTemplate } from '@/api/goodsAdmin'
import type { Product } from './goods'
import { merchantFieldsOf } from './merchantFields'
import { formatTime } from './time'
import { worldState } from './worldState'

type ShopFreightTemplate = FreightTemplate & { mer_id: number }

/** A rule without provinces applies to all others. Prices are in yuan, for the first and each further piece. */
const createRule = (provinces: Record<number, string>, first_price: number, more_price = 0): FreightRule => ({
  areas: Object.entries(provinces).map(([id, name]) => ({ id: Number(id), name })),
  first: 1,
  first_price: first_price.toFixed(2),
  more: 1,
  more_price: more_price.toFixed(2),
})

const remoteRegions = { 540000: '西藏自治区', 650000: '新疆维吾尔自治区' }

/** The templates of all shops. At the start, only the shop of 何以川 (7) has some. */
export const freightTemplatesOf = worldState('freight templates', (world): ShopFreightTemplate[] => [
  {
    mer_id: 7,
    temp_id: 1,
    name: '现货包邮',
    info: '杭州仓发货，当日 16:00 前付款当日发出。',
    type: 1, // a fixed price per order
    region: [createRule({}, 0), createRule(remoteRegions, 60)],
    appoint: 0,
    free: [],
    undelivery: 0,
    undelivery_areas: [],
    create_time: formatTime(world.startedAt),
  },
  {
    mer_id: 7,
    temp_id: 2,
    name: '整机物流',
    info: '木箱包装，送货上楼另议。',
    type: 0, // by the number of pieces
    region: [createRule({}, 180, 120)],
    appoint: 1, // delivery to the areas in `free` is free
    free: [{ id: 330000, name: '浙江省' }],
    undelivery: 1, // no delivery to `undelivery_areas`
    undelivery_areas: Object.entries(remoteRegions).map(([id, name]) => ({ id: Number(id), name })),
    create_time: formatTime(world.startedAt),
  },
]).of

const toCents = (yuan: string) => Math.round(Number(yuan) * 100)

/** Templates of type 0 charge more for more pieces. Others have a fixed price per order. */
const countsPieces = ({ type }: FreightTemplate) => type === 0

/** Freight in cents. Uses the rule for the province, otherwise the one without areas, otherwise the first one. */
function calculateFreight(template: FreightTemplate, matchesProvince: (rule: FreightRule) => boolean, count: number) {
  const { region } = template
  const rule = region.find(matchesProvince) ?? region.find(({ areas }) => !areas.length) ?? region[0]
  if (!rule) return 0
  const extraSteps = countsPieces(template) ? Math.ceil(Math.max(0, count - rule.first) / Math.max(1, rule.more)) : 0
  return toCents(rule.first_price) + extraSteps * toCents(rule.more_price)
}

const findTemplate = (world: World, product: Product) =>
  freightTemplatesOf(world).find(({ temp_id }) => temp_id === merchantFieldsOf(world, product).temp_id)

/** Freight to a province in cents. Undefined if the shop doesn't deliver there. */
export function freightFor(world: World, product: Product, province = '', count = 1): number | undefined {
  const template = findTemplate(world, product)
  if (!template) return product.postage
  const includesProvince = (areas: readonly { name: string }[]) => areas.some(({ name }) => name === province)
  const hasOwnRule = template.region.some(({ areas }) => includesProvince(areas))
  // 1: no delivery to some areas, 2: delivery only to areas with a rule.
  const isExcluded =
    (template.undelivery === 1 && includesProvince(template.undelivery_areas)) ||
    (template.undelivery === 2 && !hasOwnRule)
  if (province && isExcluded) return undefined
  if (template.appoint && includesProvince(template.free)) return 0
  return calculateFreight(template, ({ areas }) => includesProvince(areas), count)
}

/** Whether freight depends on the province. */
export function isFreightRegional(world: World, product: Product) {
  const template = findTemplate(world, product)
  if (!template) return false
  const hasFreeAreas = template.appoint === 1 && template.free.length > 0
  return template.region.length > 1 || hasFreeAreas || template.undelivery !== 0
}

/** Whether freight is free for all buyers. */
export function isFreeShipping(world: World, product: Product) {
  const template = findTemplate(world, product)
  if (!template) return !product.postage
  return template.region.every(
    ({ first_price, more_price }) => !toCents(first_price) && (!countsPieces(template) || !toCents(more_price)),
  )
}
