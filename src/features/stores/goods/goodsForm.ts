import type { GoodsChange, GoodsRecord } from '@/api/goodsAdmin'
import { getChangedFields } from '@/screen/mergeDraft'
import type { Option } from '@/ui/option'
import {
  combineValues,
  getAttributeError,
  getAttributes,
  getChangedSkus,
  getSkuErrors,
  getSkuFieldLabel,
  isAttributeField,
  toAttributeFields,
  toSkuFields,
} from './variants'
import type { AttributeFields, SkuFields } from './variants'

/** Values of the product form, which has three pages. Stored drafts contain them, so they can't be renamed. */
export interface GoodsFields extends SkuFields, AttributeFields {
  pictures: string[]
  name: string
  /** From the top level to the third. */
  category: Option[]
  /** The shop's own category (店铺分类); 0 without one. */
  classId: number
  /** Has variants. */
  several: boolean
  freightId: number
  /** Years. */
  warranty: number
  /** 0: not specified. 1: with tax. 2: without tax. */
  tax: number
  recommended: boolean
  giftBag: boolean
  /** Largest quantity per order (限购数量); empty without a limit. */
  limit: string
  sort: string
  /** HTML of the description. */
  content: string
  /** URL of the video. */
  film: string
}

export const createEmptyGoods = (): GoodsFields => ({
  pictures: [],
  name: '',
  category: [],
  classId: 0,
  several: false,
  freightId: 0,
  warranty: 0,
  tax: 0,
  recommended: false,
  giftBag: false,
  limit: '',
  sort: '',
  content: '',
  film: '',
})

/** The attribute values of each variant. A product without variants has a single empty combination. */
export const getCombinations = (fields: GoodsFields) => (fields.several ? combineValues(getAttributes(fields)) : [[]])

const isCountOrEmpty = (typed: string) => /^\d*$/.test(typed.trim())

const fieldLabels: Record<keyof GoodsFields, string> = {
  pictures: '商品图片',
  name: '商品名称',
  category: '商品分类',
  classId: '店铺分类',
  several: '商品规格',
  freightId: '运费模板',
  warranty: '质保',
  tax: '是否含税',
  recommended: '是否推荐',
  giftBag: '是否开启礼包',
  limit: '限购数量',
  sort: '商品排序',
  content: '商品详情',
  film: '商品视频',
}

/** Name of a field in error texts: 商品名称, “白色”的售价. */
export function getFieldLabel(field: keyof GoodsFields) {
  if (isAttributeField(field)) return fieldLabels.several
  return getSkuFieldLabel(field) ?? fieldLabels[field]!
}

/** Error texts in the order of the fields; empty when valid. */
export const getGoodsErrors = (fields: GoodsFields) => ({
  pictures: fields.pictures.length ? '' : '请上传商品图片',
  name: fields.name.trim() ? '' : '请输入商品名称',
  category: fields.category.length === 3 ? '' : '请选择商品分类',
  several: fields.several ? getAttributeError(getAttributes(fields)) : '',
  ...getSkuErrors(getCombinations(fields), fields),
  limit: isCountOrEmpty(fields.limit) ? '' : '请填写正确的限购数量',
  sort: isCountOrEmpty(fields.sort) ? '' : '请填写正确的商品排序',
})

export const toFlag = (value: boolean): 0 | 1 => (value ? 1 : 0)

/** The record without its variants. */
const toRecord = (fields: GoodsFields): Omit<GoodsRecord, 'skus'> => ({
  slider_image: fields.pictures,
  store_name: fields.name.trim(),
  cate_id: Number(fields.category.at(-1)?.value),
  mer_cate_id: fields.classId,
  attributes: fields.several ? getAttributes(fields) : [],
  temp_id: fields.freightId,
  warranty_years: fields.warranty,
  is_tax_included: fields.tax,
  is_good: toFlag(fields.recommended),
  is_gift_bag: toFlag(fields.giftBag),
  once_count: Number(fields.limit) || 0,
  sort: Number(fields.sort) || 0,
  content: fields.content,
  video_link: fields.film,
})

/** Form values of a product. `previousFields` are those of the previous load, if the form loads it again. */
export const toGoodsFields = (
  record: GoodsRecord,
  category: Option[],
  previousFields: SkuFields & AttributeFields = {},
): GoodsFields => ({
  pictures: record.slider_image,
  name: record.store_name,
  category,
  classId: record.mer_cate_id,
  several: record.attributes.length > 0,
  freightId: record.temp_id,
  warranty: record.warranty_years,
  tax: record.is_tax_included,
  recommended: record.is_good === 1,
  giftBag: record.is_gift_bag === 1,
  limit: record.once_count ? String(record.once_count) : '',
  sort: record.sort ? String(record.sort) : '',
  content: record.content,
  film: record.video_link,
  ...toAttributeFields(previousFields, record.attributes),
  ...toSkuFields(record.skus, previousFields),
})

/** All fields of a new product, or only the changed ones. */
export function getGoodsChange(fields: GoodsFields, savedFields?: GoodsFields): GoodsChange {
  const skus = getChangedSkus(getCombinations(fields), fields, savedFields)
  return {
    ...getChangedFields(toRecord(fields), savedFields ? toRecord(savedFields) : {}),
    ...(skus.length > 0 && { skus }),
  }
}
