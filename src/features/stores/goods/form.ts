import type { Attribute, GoodsChange, GoodsRecord, OwnSku } from '@/api/goodsAdmin'
import { formatYuan, toCents } from '@/domain/money/amount'
import { isMoney } from '@/domain/verification/validators'
import { changedFields } from '@/screen/mergeDraft'
import type { Option } from '@/ui/option'

/** Each price and stock is a field of its own, so that changes to different variants can be merged. */
export interface SkuFields {
  [name: `price ${string}` | `stock ${string}`]: string
  /** Number of sold pieces when the stock was read. */
  [name: `sold ${string}`]: number
}

/** Attributes and their values are separate fields for the same reason. An attribute's own field has an empty value. */
interface AttributeFields {
  [name: `value ${string}`]: boolean
}

/** Form values of all three pages. */
export interface GoodsFields extends SkuFields, AttributeFields {
  pictures: string[]
  name: string
  /** From the top level to the third. */
  category: Option[]
  classId: number
  several: boolean
  freightId: number
  warranty: number
  /** 0: not specified. 1: with tax. 2: without tax. */
  tax: number
  recommended: boolean
  giftBag: boolean
  limit: string
  sort: string
  /** HTML. */
  content: string
  film: string
}

export const emptyGoods = (): GoodsFields => ({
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
export const skuName = (values: readonly string[]) => values.join('，')

export function skuFields(values: readonly string[]) {
  const name = skuName(values)
  return { price: `price ${name}`, stock: `stock ${name}`, sold: `sold ${name}` } as const
}

/** All combinations of the values. Without attributes, there is a single empty one. */
export const combine = (attributes: readonly Attribute[]) => attributes
  .filter(({ values }) => values.length)
  .reduce<string[][]>((found, { values }) => found.flatMap(before => values.map(value => [...before, value])), [[]])

const VALUE = 'value '

/** Removed values become `false` instead of missing, so that merging with the server's current data removes them, too. */
export const setAttributes = (before: AttributeFields, attributes: readonly Attribute[]): AttributeFields => Object.fromEntries([
  ...Object.keys(before).filter(field => field.startsWith(VALUE)).map(field => [field, false]),
  ...attributes.flatMap(({ name, values }) => ['', ...values].map(value => [VALUE + JSON.stringify([name, value]), true])),
])

export function attributesOf(fields: AttributeFields): Attribute[] {
  const pairs = Object.entries(fields).filter(([field, isThere]) => field.startsWith(VALUE) && isThere === true).map(([field]) => JSON.parse(field.slice(VALUE.length)) as [string, string])
  return pairs.filter(([, value]) => !value).map(([name]) => ({ name, values: pairs.filter(([of, value]) => of === name && value).map(([, value]) => value) }))
}

export const combinationsOf = (fields: GoodsFields) => fields.several ? combine(attributesOf(fields)) : [[]]

/**
 * Prices and stock as form values. With `seen`, pieces that were sold since then are added back to the stock, because
 * the server subtracts them when it is saved.
 */
export const readSkus = (skus: readonly OwnSku[], seen: SkuFields = {}): SkuFields => Object.assign({}, ...skus.map(({ values, price, stock, sales }) => {
  const field = skuFields(values)
  const sold = seen[field.sold] ?? sales
  return { [field.price]: formatYuan(toCents(price)), [field.stock]: String(stock + sales - sold), [field.sold]: sold }
}))

/** Only the changed fields, because others may have changed on the server. */
export const toSkus = (combinations: readonly string[][], fields: SkuFields, known: SkuFields = {}) => combinations.map((values) => {
  const { price, stock, sold } = skuFields(values)
  return {
    values,
    ...fields[price] !== known[price] && { price: fields[price] },
    ...fields[stock] !== known[stock] && { stock: Number(fields[stock]), sales: fields[sold] ?? 0 },
  }
}).filter(({ price, stock }) => price !== undefined || stock !== undefined)

const isPrice = (typed: string) => isMoney(typed) && toCents(typed) > 0
const isStock = (typed: string) => /^\d{1,6}$/.test(typed)
const isCountOrEmpty = (typed: string) => /^\d*$/.test(typed.trim())

const names: Record<keyof GoodsFields | 'price' | 'stock', string> = {
  pictures: '商品图片',
  name: '商品名称',
  category: '商品分类',
  classId: '店铺分类',
  several: '商品规格',
  freightId: '运费模板',
  warranty: '质保',
  tax: '价格含税',
  recommended: '是否推荐',
  giftBag: '是否开启礼包',
  limit: '限购数量',
  sort: '商品排序',
  content: '商品详情',
  film: '商品视频',
  price: '售价',
  stock: '库存',
}

/** Name of a field in error texts: “白色”的售价. */
export function nameOf(field: keyof GoodsFields) {
  if (field.startsWith(VALUE)) return names.several
  const [kind, ...variant] = field.split(' ')
  return (variant.join('') && `“${variant.join(' ')}”的`) + names[kind as keyof typeof names]
}

/** Error texts for each variant. */
export const skuErrors = (combinations: readonly string[][], fields: SkuFields): { [Name in keyof SkuFields]?: string } => Object.fromEntries(combinations.flatMap((values) => {
  const { price, stock } = skuFields(values)
  function errorOf(field: typeof price | typeof stock, isValid: typeof isPrice) {
    if (!fields[field]) return `请填写${nameOf(field)}`
    return isValid(fields[field]) ? '' : `${nameOf(field)}不正确`
  }
  return [[price, errorOf(price, isPrice)], [stock, errorOf(stock, isStock)]]
}))

const MAX_SPECIFICATIONS = 100

export function attributeError(attributes: readonly Attribute[]) {
  if (!attributes.length) return '请添加规格'
  const empty = attributes.find(({ values }) => !values.length)
  if (empty) return `请添加“${empty.name}”的规格值`
  return combine(attributes).length > MAX_SPECIFICATIONS ? `规格组合不能超过${MAX_SPECIFICATIONS}个` : ''
}

/** Error texts in the order of the fields; empty when valid. */
export const findErrors = (fields: GoodsFields) => ({
  pictures: fields.pictures.length ? '' : '请上传商品图片',
  name: fields.name.trim() ? '' : '请输入商品名称',
  category: fields.category.length === 3 ? '' : '请选择商品分类',
  several: fields.several ? attributeError(attributesOf(fields)) : '',
  ...skuErrors(combinationsOf(fields), fields),
  limit: isCountOrEmpty(fields.limit) ? '' : '请填写正确的限购数量',
  sort: isCountOrEmpty(fields.sort) ? '' : '请填写正确的商品排序',
})

export const flag = (value: boolean): 0 | 1 => value ? 1 : 0

const toRecord = (fields: GoodsFields): Omit<GoodsRecord, 'skus'> => ({
  slider_image: fields.pictures,
  store_name: fields.name.trim(),
  cate_id: Number(fields.category.at(-1)?.value),
  mer_cate_id: fields.classId,
  attributes: fields.several ? attributesOf(fields) : [],
  temp_id: fields.freightId,
  warranty_years: fields.warranty,
  is_tax_included: fields.tax,
  is_good: flag(fields.recommended),
  is_gift_bag: flag(fields.giftBag),
  once_count: Number(fields.limit) || 0,
  sort: Number(fields.sort) || 0,
  content: fields.content,
  video_link: fields.film,
})

export const readGoodsRecord = (record: GoodsRecord, category: Option[], seen: SkuFields & AttributeFields = {}): GoodsFields => ({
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
  ...setAttributes(seen, record.attributes),
  ...readSkus(record.skus, seen),
})

/** All fields of a new product, or only the changed ones. */
export function toChange(fields: GoodsFields, known?: GoodsFields): GoodsChange {
  const skus = toSkus(combinationsOf(fields), fields, known)
  return { ...changedFields(toRecord(fields), known ? toRecord(known) : {}), ...skus.length > 0 && { skus } }
}
