import type { FormItemKind, FormItemRecord } from '@/api/orders'
import type { Checkout } from './checkout'

const item = (name: FormItemKind, key: string, label: string, required: boolean, more: Partial<FormItemRecord> = {}): FormItemRecord => ({
  name,
  key,
  timestamp: 0,
  titleConfig: { value: label },
  titleShow: { val: required },
  ...more,
})

const words = (...list: string[]) => ({ wordsConfig: { list: list.map(val => ({ val, show: true })) } })
const typed = (tabVal: number, tip: string) => ({ valConfig: { tabVal }, tipConfig: { value: tip } })

/** Questions for liquid cooled servers, which the shop installs in the data centre. */
const site = [
  item('texts', 'room', '机房与机柜位置', true, typed(0, '如 余杭一号机房 3F-B12')),
  item('texts', 'duty_phone', '值班手机', true, typed(1, '进场前联系')),
  item('texts', 'id_card', '陪同人身份证', false, typed(2, '机房登记用，选填')),
  item('texts', 'report_mail', '验收报告邮箱', false, typed(3, '选填')),
  item('texts', 'power', '机柜可用功率(kW)', true, typed(4, '如 12')),
  item('radios', 'cooling', '是否已有冷却液分配单元', true, words('已有', '没有')),
  item('checkboxs', 'services', '需要的服务', false, words('上架安装', '旧机下架', '满载压测')),
  item('selects', 'rack', '机柜深度', true, words('1070 毫米', '1200 毫米', '1400 毫米')),
  item('citys', 'region', '机房所在地区', true, { tipConfig: { value: '请选择地区' } }),
  item('dates', 'day', '安装日期', true, { valConfig: { tabVal: 0, tabData: 0 } }),
  item('times', 'hour', '到场时间', false, { valConfig: { tabVal: 1 }, tipConfig: { value: '选填' } }),
  item('dateranges', 'closed', '机房封网日期', false, { valConfig: { tabVal: 1 }, tipConfig: { value: '选填' } }),
  item('timeranges', 'open', '允许施工时段', false, { valConfig: { tabVal: 0, tabData: 1, specifyDate: ['09:00', '18:00'] } }),
  item('uploadPicture', 'pictures', '机柜现场照片', false, { numConfig: { val: 3 } }),
].map((record, timestamp) => ({ ...record, timestamp }))

/** The answers, by the text of their question. */
export const labelAnswers = (answers: Record<string, string | string[]> = {}) =>
  Object.fromEntries(site.filter(({ key }) => answers[key]?.length).map(({ key, titleConfig }) => [titleConfig.value, answers[key]!]))

/** The shop's own questions, or `false`. */
export function merchantForm({ shops }: Checkout) {
  const isOnSite = shops.some(({ lines }) => lines.some(({ product }) => product.store_name.startsWith('冷板液冷')))
  return isOnSite && { mer_form_id: 8, mer_form_info: { value: Object.fromEntries(site.map(record => [record.key, record])) } }
}
