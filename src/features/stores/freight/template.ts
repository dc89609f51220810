import type { Area, FreightRule, FreightTemplate } from '@/api/goodsAdmin'
import { isMoney } from '@/domain/verification/validators'

export const billingWays = [{ value: 0, label: '按件数' }, { value: 1, label: '按订单' }] as const

/** Where nothing is sent. */
export const undeliveryWays = [{ value: 0, label: '关闭' }, { value: 1, label: '自定义' }, { value: 2, label: '开启' }] as const

export type FreightFields = Omit<FreightTemplate, 'temp_id' | 'create_time'>

export const newRule = (areas: Area[] = []): FreightRule => ({ areas, first: 1, first_price: '', more: 1, more_price: '' })

export const emptyTemplate = (): FreightFields =>
  ({ name: '', info: '', type: 0, region: [newRule()], appoint: 0, free: [], undelivery: 0, undelivery_areas: [] })

export const areaNames = (areas: readonly Area[]) => areas.map(({ name }) => name).join(',')

/** What is wrong with the first price, in words. */
export function ruleError(rules: readonly FreightRule[], type: FreightTemplate['type']) {
  for (const { areas, first, first_price, more, more_price } of rules) {
    const where = areas.length ? `“${areas[0]!.name}”${areas.length > 1 ? '等地区' : ''}` : '默认地区'
    if (!isMoney(first_price) || (type === 0 && !isMoney(more_price))) return `请填写${where}的运费`
    if (type === 0 && !(first > 0 && more > 0)) return `请填写${where}的件数`
  }
  return ''
}

/** The first thing that keeps a template from being saved. */
export function findProblem({ name, type, region, undelivery, undelivery_areas, appoint, free }: FreightFields) {
  if (!name.trim()) return '请填写模板名称'
  const price = ruleError(region, type)
  if (price) return price
  if (appoint && !free.length) return '请选择包邮区域'
  if (undelivery === 1 && !undelivery_areas.length) return '请选择不配送区域'
  return undelivery === 2 && region.every(({ areas }) => !areas.length) ? '请先添加配送区域' : ''
}
