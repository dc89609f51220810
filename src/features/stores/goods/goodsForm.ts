import type { Attribute, GoodsChange, GoodsRecord, MerchantSku } from '@/api/goodsAdmin'
import { formatYuan, toCents } from '@/domain/money/amount'
import { isMoney } from '@/domain/verification/validators'
import { getChangedFields } from '@/screen/mergeDraft'
import type { Option } from '@/ui/option'

/**
 * Prices and stock of the variants. Each is a field of its own, so that changes to different variants can be merged:
 * `price 白色，32G` is the price of the variant 白色，32G.
 */
export interface SkuFields {
  [name: `price ${string}` | `stock ${string}`]: string
  /** Number of sold pieces when the stock was read. */
  [name: `sold ${string}`]: number
}

/**
 * Attributes and their values: `value ["容量","32G"]`. Each value is a field of its own as well, so that added and
 * removed values can be merged. The field of the attribute itself has an empty value: `value ["容量",""]`.
 */
interface AttributeFields {
  [name: `value ${string}`]: boolean
}

/** Values of the product form, which has three pages. Drafts are stored on the phone, so fields can't be renamed. */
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

/** Display name of a variant. */
export const getSkuName = (values: readonly string[]) => values.join('，')

export function getSkuFieldNames(values: readonly string[]) {
  const name = getSkuName(values)
  return { price: `price ${name}`, stock: `stock ${name}`, sold: `sold ${name}` } as const
}

/** All combinations of the values. Without attributes, there is a single empty one. */
export const combineValues = (attributes: readonly Attribute[]) =>
  attributes
    .filter(({ values }) => values.length)
    .reduce<string[][]>(
      (combinations, { values }) => combinations.flatMap(combination => values.map(value => [...combination, value])),
      [[]],
    )

const VALUE_PREFIX = 'value '

/**
 * The fields for these attributes. Removed values become `false` instead of missing, so that merging with the server's
 * current data removes them there.
 */
export function toAttributeFields(previousFields: AttributeFields, attributes: readonly Attribute[]): AttributeFields {
  const previousNames = Object.keys(previousFields).filter(field => field.startsWith(VALUE_PREFIX))
  const newNames = attributes.flatMap(({ name, values }) =>
    ['', ...values].map(value => VALUE_PREFIX + JSON.stringify([name, value])),
  )
  return Object.fromEntries([...previousNames.map(field => [field, false]), ...newNames.map(field => [field, true])])
}

export function getAttributes(fields: AttributeFields): Attribute[] {
  const attributeValues = Object.entries(fields)
    .filter(([field, isSet]) => field.startsWith(VALUE_PREFIX) && isSet === true)
    .map(([field]) => JSON.parse(field.slice(VALUE_PREFIX.length)) as [name: string, value: string])
  const names = attributeValues.filter(([, value]) => !value).map(([name]) => name)
  const getValues = (name: string) =>
    attributeValues.filter(([attribute, value]) => attribute === name && value).map(([, value]) => value)
  return names.map(name => ({ name, values: getValues(name) }))
}

export const getCombinations = (fields: GoodsFields) => (fields.several ? combineValues(getAttributes(fields)) : [[]])

/**
 * Prices and stock as form values. Pieces that were sold since `previousFields` were read are added back to the stock,
 * because the server subtracts them when it is saved.
 */
export const toSkuFields = (skus: readonly MerchantSku[], previousFields: SkuFields = {}): SkuFields =>
  Object.assign(
    {},
    ...skus.map(({ values, price, stock, sales }) => {
      const field = getSkuFieldNames(values)
      const sold = previousFields[field.sold] ?? sales
      return {
        [field.price]: price && formatYuan(toCents(price)),
        [field.stock]: String(stock + sales - sold),
        [field.sold]: sold,
      }
    }),
  )

/**
 * Variants with only their changed fields, because the server's other fields may be newer. A new stock is sent with the
 * number of sold pieces that it already takes into account (`sales`).
 */
export const getChangedSkus = (combinations: readonly string[][], fields: SkuFields, savedFields: SkuFields = {}) =>
  combinations
    .map(values => {
      const { price, stock, sold } = getSkuFieldNames(values)
      return {
        values,
        ...(fields[price] !== savedFields[price] && { price: fields[price] }),
        ...(fields[stock] !== savedFields[stock] && { stock: Number(fields[stock]), sales: fields[sold] ?? 0 }),
      }
    })
    .filter(({ price, stock }) => price !== undefined || stock !== undefined)

const isPrice = (typed: string) => isMoney(typed) && toCents(typed) > 0
const isStockCount = (typed: string) => /^\d{1,6}$/.test(typed)
const isCountOrEmpty = (typed: string) => /^\d*$/.test(typed.trim())

const fieldLabels: Record<keyof GoodsFields | 'price' | 'stock', string> = {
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
  price: '售价',
  stock: '库存',
}

/** Name of a field in error texts: 商品名称, “白色”的售价. */
export function getFieldLabel(field: keyof GoodsFields) {
  if (field.startsWith(VALUE_PREFIX)) return fieldLabels.several
  const [kind, ...rest] = field.split(' ')
  const variant = rest.join(' ')
  const label = fieldLabels[kind as keyof typeof fieldLabels]!
  return variant.trim() ? `“${variant}”的${label}` : label
}

/** Error texts for the price and stock of each variant. */
export const getSkuErrors = (
  combinations: readonly string[][],
  fields: SkuFields,
): { [Name in keyof SkuFields]?: string } =>
  Object.fromEntries(
    combinations.flatMap(values => {
      const { price, stock } = getSkuFieldNames(values)
      function errorOf(field: typeof price | typeof stock, isValid: typeof isPrice) {
        if (!fields[field]) return `请填写${getFieldLabel(field)}`
        return isValid(fields[field]) ? '' : `${getFieldLabel(field)}不正确`
      }
      return [
        [price, errorOf(price, isPrice)],
        [stock, errorOf(stock, isStockCount)],
      ]
    }),
  )

const MAX_COMBINATIONS = 100

export function getAttributeError(attributes: readonly Attribute[]) {
  if (!attributes.length) return '请添加规格'
  const incompleteAttribute = attributes.find(({ values }) => !values.length)
  if (incompleteAttribute) return `请添加“${incompleteAttribute.name}”的规格值`
  return combineValues(attributes).length > MAX_COMBINATIONS ? `规格组合不能超过${MAX_COMBINATIONS}个` : ''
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
