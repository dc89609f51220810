import type { FormItemKind, FormItemRecord } from '@/api/orders'
import type { Checkout } from './checkout'

const createItem = (
  name: FormItemKind,
  key: string,
  label: string,
  required: boolean,
  more: Partial<FormItemRecord> = {},
): FormItemRecord => ({
  name,
  key,
  timestamp: 0,
  titleConfig: { value: label },
  titleShow: { val: required }, // despite its name, whether an answer is required
  ...more,
})

const createOptions = (...list: string[]) => ({ wordsConfig: { list: list.map(val => ({ val, show: true })) } })
/** `tabVal` 0 allows any text, 1: a mobile number, 2: an ID card number, 3: an e-mail address, 4: a positive number. */
const createTextInput = (tabVal: number, tip: string) => ({ valConfig: { tabVal }, tipConfig: { value: tip } })

/**
 * Questions for liquid cooled servers, which the shop installs in the data centre. Dates and times with `tabVal` 0 have
 * a default: the current time if `tabData` is 0, otherwise `specifyDate`.
 */
const siteQuestions = [
  createItem('texts', 'room', '机房与机柜位置', true, createTextInput(0, '如 余杭一号机房 3F-B12')),
  createItem('texts', 'duty_phone', '值班手机', true, createTextInput(1, '进场前联系')),
  createItem('texts', 'id_card', '陪同人身份证', false, createTextInput(2, '机房登记用，选填')),
  createItem('texts', 'report_mail', '验收报告邮箱', false, createTextInput(3, '选填')),
  createItem('texts', 'power', '机柜可用功率(kW)', true, createTextInput(4, '如 12')),
  createItem('radios', 'cooling', '是否已有冷却液分配单元', true, createOptions('已有', '没有')),
  createItem('checkboxs', 'services', '需要的服务', false, createOptions('上架安装', '旧机下架', '满载压测')),
  createItem('selects', 'rack', '机柜深度', true, createOptions('1070 毫米', '1200 毫米', '1400 毫米')),
  createItem('citys', 'region', '机房所在地区', true, { tipConfig: { value: '请选择地区' } }),
  createItem('dates', 'day', '安装日期', true, { valConfig: { tabVal: 0, tabData: 0 } }),
  createItem('times', 'hour', '到场时间', false, { valConfig: { tabVal: 1 }, tipConfig: { value: '选填' } }),
  createItem('dateranges', 'closed', '机房封网日期', false, { valConfig: { tabVal: 1 }, tipConfig: { value: '选填' } }),
  createItem('timeranges', 'open', '允许施工时段', false, {
    valConfig: { tabVal: 0, tabData: 1, specifyDate: ['09:00', '18:00'] },
  }),
  createItem('uploadPicture', 'pictures', '机柜现场照片', false, { numConfig: { val: 3 } }),
].map((record, index) => ({ ...record, timestamp: index })) // the app sorts the questions by `timestamp`

/** The answers, by the text of their question. */
export const labelAnswers = (answers: Record<string, string | string[]> = {}) =>
  Object.fromEntries(
    siteQuestions
      .filter(({ key }) => answers[key]?.length)
      .map(({ key, titleConfig }) => [titleConfig.value, answers[key]!]),
  )

/** The shop's own questions, or `false`. */
export function merchantForm({ shops }: Checkout) {
  const isOnSite = shops.some(({ lines }) => lines.some(({ product }) => product.store_name.startsWith('冷板液冷')))
  return (
    isOnSite && {
      mer_form_id: 8,
      mer_form_info: { value: Object.fromEntries(siteQuestions.map(record => [record.key, record])) },
    }
  )
}
