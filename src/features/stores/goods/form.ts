import type { Attribute, GoodsChange, GoodsRecord, OwnSku } from '@/api/goodsAdmin'
import { formatYuan, toCents } from '@/domain/money/amount'
import { isMoney } from '@/domain/verification/validators'
import type { Option } from '@/ui/option'

/** What is typed for one variant. */
export interface SkuFields {
  price: string
  stock: string
  /** What the server had when the form was opened. */
  known?: { price?: string, stock?: string, sales: number }
}

/** Everything that the three pages of the goods form ask for. */
export interface GoodsFields {
  pictures: string[]
  name: string
  /** From the mall's first level to the third. */
  category: Option[]
  classId: number
  several: boolean
  attributes: Attribute[]
  /** By the variant, so that a value that is taken out and put back keeps its price. */
  skus: Record<string, SkuFields>
  freightId: number
  warranty: number
  /** 0 not said, 1 with tax, 2 without. */
  tax: number
  recommended: boolean
  giftBag: boolean
  limit: string
  sort: string
  /** HTML. */
  content: string
  film: string
  /** What the server had when the form was opened; of a new product nothing. */
  known?: GoodsChange
}

export const emptyGoods = (): GoodsFields => ({
  pictures: [],
  name: '',
  category: [],
  classId: 0,
  several: false,
  attributes: [],
  skus: {},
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

/** A variant in one line, as its merchant reads it. */
export const skuName = (values: readonly string[]) => values.join('，')

/** Every combination of the values; the one without any is a product that comes in one kind. */
export const combine = (attributes: readonly Attribute[]) => attributes
  .filter(({ values }) => values.length)
  .reduce<string[][]>((found, { values }) => found.flatMap(before => values.map(value => [...before, value])), [[]])

export const combinationsOf = ({ several, attributes }: Pick<GoodsFields, 'several' | 'attributes'>) => several ? combine(attributes) : [[]]

export const readSkus = (skus: readonly OwnSku[]): GoodsFields['skus'] => Object.fromEntries(skus.map(({ values, price, stock, sales }) => {
  const seen = { price: formatYuan(toCents(price)), stock: String(stock) }
  return [skuName(values), { ...seen, known: { ...seen, sales } }]
}))

/** Only what was changed here: the rest may have changed elsewhere. */
export const toSkus = (combinations: readonly string[][], skus: GoodsFields['skus']) => combinations.map((values) => {
  const { price, stock, known } = skus[skuName(values)]!
  return { values, ...price !== known?.price && { price }, ...stock !== known?.stock && { stock: Number(stock), sales: known?.sales ?? 0 } }
}).filter(({ price, stock }) => price !== undefined || stock !== undefined)

/** What has been sent counts as changed: while no answer comes, nobody knows which one the server has. */
export function forgetSkus(skus: GoodsFields['skus'], sent: GoodsChange['skus'] = []) {
  for (const { known } of sent.map(({ values }) => skus[skuName(values)]!)) {
    delete known?.price
    delete known?.stock
  }
}

export const isPrice = (typed: string) => isMoney(typed) && toCents(typed) > 0
export const isStock = (typed: string) => /^\d{1,6}$/.test(typed)

/** What is wrong with each variant. */
export const skuErrors = (combinations: readonly string[][], skus: GoodsFields['skus']) => Object.fromEntries(combinations.map((values) => {
  const { price = '', stock = '' } = skus[skuName(values)] ?? {}
  const missing = isPrice(price) ? isStock(stock) ? '' : '库存' : '售价'
  return [skuName(values), missing && `请填写${values.length ? `“${skuName(values)}”的` : ''}${missing}`]
}))

const MOST_SPECIFICATIONS = 100

function attributeError({ several, attributes }: GoodsFields) {
  if (!several) return ''
  if (!attributes.length) return '请添加规格'
  const empty = attributes.find(({ values }) => !values.length)
  if (empty) return `请添加“${empty.name}”的规格值`
  return combine(attributes).length > MOST_SPECIFICATIONS ? `规格组合不能超过${MOST_SPECIFICATIONS}个` : ''
}

/** What is wrong on the form's first page, in the order of its fields. */
export const findErrors = (fields: GoodsFields) => ({
  pictures: fields.pictures.length ? '' : '请上传商品图片',
  name: fields.name.trim() ? '' : '请输入商品名称',
  category: fields.category.length === 3 ? '' : '请选择商品分类',
  attributes: attributeError(fields),
  skus: Object.values(skuErrors(combinationsOf(fields), fields.skus)).find(Boolean) ?? '',
})

export const flag = (value: boolean): 0 | 1 => value ? 1 : 0

const toRecord = (fields: GoodsFields): GoodsChange => ({
  slider_image: fields.pictures,
  store_name: fields.name.trim(),
  cate_id: Number(fields.category.at(-1)?.value),
  mer_cate_id: fields.classId,
  attributes: fields.several ? fields.attributes : [],
  skus: toSkus(combinationsOf(fields), fields.skus),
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

export function readGoodsRecord(record: GoodsRecord, category: Option[]): GoodsFields {
  const fields = {
    pictures: record.slider_image,
    name: record.store_name,
    category,
    classId: record.mer_cate_id,
    several: record.attributes.length > 0,
    attributes: record.attributes,
    skus: readSkus(record.skus),
    freightId: record.temp_id,
    warranty: record.warranty_years,
    tax: record.is_tax_included,
    recommended: record.is_good === 1,
    giftBag: record.is_gift_bag === 1,
    limit: record.once_count ? String(record.once_count) : '',
    sort: record.sort ? String(record.sort) : '',
    content: record.content,
    film: record.video_link,
  }
  return { ...fields, known: toRecord(fields) }
}

/** Everything about a new product; else only what was changed here. */
export const toChange = (fields: GoodsFields): GoodsChange =>
  Object.fromEntries(Object.entries(toRecord(fields)).filter(([name, value]) => JSON.stringify(value) !== JSON.stringify(fields.known?.[name as keyof GoodsChange])))

/** See `forgetSkus`. */
export function forgetSent({ known, skus }: GoodsFields, sent: GoodsChange) {
  for (const name in sent) delete known?.[name as keyof GoodsChange]
  forgetSkus(skus, sent.skus)
}

/** Whether a product is as it was to become; some may be sold since. */
export function isChanged({ skus = [], ...change }: GoodsChange, record: GoodsRecord) {
  const known = new Map(record.skus.map(sku => [skuName(sku.values), sku]))
  return Object.entries(change).every(([name, value]) => JSON.stringify(value) === JSON.stringify(record[name as keyof GoodsRecord]))
    && skus.every(({ values, price, stock, sales = 0 }) => {
      const now = known.get(skuName(values))
      return now && (price === undefined || Number(price) === Number(now.price)) && (stock === undefined || stock + sales === now.stock + now.sales)
    })
}
