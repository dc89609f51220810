import type { Area, FreightRule, FreightTemplate } from '@/api/goodsAdmin'
import { isMoney } from '@/domain/verification/validators'

/** By piece, or once per order. */
export const billingOptions = [
  { value: 0, label: '按件数' },
  { value: 1, label: '按订单' },
] as const

/** 0: delivers everywhere. 1: not to the provinces in `undelivery_areas`. 2: only to provinces that have a rule. */
export const undeliveryOptions = [
  { value: 0, label: '关闭' },
  { value: 1, label: '自定义' },
  { value: 2, label: '开启' },
] as const

/**
 * Rule for some provinces, or for all others if `areas` is empty. The first `first` pieces cost `first_price`, and
 * every `more` further ones `more_price`. The numbers are texts, as typed.
 */
export type RuleFields = Omit<FreightRule, 'first' | 'more'> & Record<'first' | 'more', string>
export type FreightFields = Omit<FreightTemplate, 'temp_id' | 'create_time' | 'region'> & { region: RuleFields[] }

export const createRule = (areas: Area[] = []): RuleFields => ({
  areas,
  first: '1',
  first_price: '',
  more: '1',
  more_price: '',
})

export const createEmptyTemplate = (): FreightFields => ({
  name: '',
  info: '',
  type: 0,
  region: [createRule()],
  appoint: 0,
  free: [],
  undelivery: 0,
  undelivery_areas: [],
})

export const toTemplateFields = ({
  temp_id: _id,
  create_time: _time,
  region,
  ...template
}: FreightTemplate): FreightFields => ({
  ...template,
  region: region.map(rule => ({ ...rule, first: String(rule.first), more: String(rule.more) })),
})

export const toTemplate = ({
  name,
  region,
  ...template
}: FreightFields): Omit<FreightTemplate, 'temp_id' | 'create_time'> => ({
  ...template,
  name: name.trim(),
  region: region.map(rule => ({ ...rule, first: Number(rule.first), more: Number(rule.more) })),
})

export const joinAreaNames = (areas: readonly Area[]) => areas.map(({ name }) => name).join(',')

const numberFields = [
  { name: 'first', label: '首件', isPrice: false, placeholder: undefined },
  { name: 'first_price', label: '运费', isPrice: true, placeholder: '包邮填 0' },
  { name: 'more', label: '续件', isPrice: false, placeholder: undefined },
  { name: 'more_price', label: '续费', isPrice: true, placeholder: '不加收填 0' },
] as const

/** The numbers of a rule. With `type` 1 (once per order), there is only one price. */
export const getNumberFields = (type: FreightTemplate['type']) =>
  type === 1 ? numberFields.filter(({ name }) => name === 'first_price') : numberFields

/** “浙江省”等地区 */
function getAreaLabel([firstArea, ...otherAreas]: readonly Area[]) {
  if (!firstArea) return '默认地区'
  return `“${firstArea.name}”${otherAreas.length ? '等地区' : ''}`
}

/** The first invalid number, with its error text. */
export function findRuleError(rules: readonly RuleFields[], type: FreightTemplate['type']) {
  for (const [index, rule] of rules.entries()) {
    for (const { name, label, isPrice } of getNumberFields(type)) {
      const typed = rule[name].trim()
      const isValid = isPrice ? isMoney(typed) : /^0*[1-9]\d*$/.test(typed)
      if (isValid) continue
      const fullLabel = `${getAreaLabel(rule.areas)}的${label}`
      return { index, field: name, text: typed ? `${fullLabel}不正确` : `请填写${fullLabel}` }
    }
  }
}

/**
 * Error texts of a template by field; empty when valid. With `appoint`, delivery to the provinces in `free` is free.
 */
export function getTemplateErrors({ name, type, region, undelivery, undelivery_areas, appoint, free }: FreightFields) {
  const deliversNowhere = undelivery === 2 && region.every(({ areas }) => !areas.length)
  return {
    name: name.trim() ? '' : '请填写模板名称',
    region: findRuleError(region, type)?.text ?? (deliversNowhere ? '请先添加配送区域' : ''),
    free: appoint && !free.length ? '请选择包邮区域' : '',
    undelivery_areas: undelivery === 1 && !undelivery_areas.length ? '请选择不配送区域' : '',
  }
}
