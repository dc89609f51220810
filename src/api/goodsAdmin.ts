import { ifMatches, withReadBack } from '@/session/lostReply'
import { HttpClient } from '@/session/request'
import type { ApiEnvelope } from '@/session/request'
import { path } from './parameters'
import type { Id, List, Paging } from './parameters'

// Products of the user's own shop. Every request contains the shop's id, and the server refuses everybody but its
// owner. Prices are in yuan.

type Flag = 0 | 1

/** A product in the merchant's own lists. */
export interface MerchantGoodsRow {
  product_id: number
  image: string
  /** 1: has several variants. */
  spec_type: Flag
  is_gift_bag: Flag
  store_name: string
  stock: number
  sales: number
  price: string
  /** The original price, crossed out. */
  ot_price: string
  /** 1: on the shelf. */
  is_show: Flag
  /** 1: the merchant may change `is_show`. */
  status: number
  /** 1: recommended in the shop. */
  is_good: Flag
  create_time: string
}

/** 1: on sale, 3: sold out, 5: in the recycle bin. */
export type GoodsKind = 1 | 3 | 5

export const getMerchantGoods = (merId: Id, query: Paging & { type?: GoodsKind; keyword?: string; mer_cate_id?: Id }) =>
  HttpClient.get<List<MerchantGoodsRow>>(path`merchant/${merId}/product/lst`, query)

type GoodsName = Pick<MerchantGoodsRow, 'product_id' | 'store_name'>

/**
 * The product's current row. `undefined` if the list of this type doesn't contain it. Without a type: all products
 * outside the recycle bin.
 */
const findRow = async (merId: Id, { product_id, store_name }: GoodsName, type?: GoodsKind) =>
  (await getMerchantGoods(merId, { type, keyword: store_name, page: 1, limit: 100 })).data.list.find(
    row => row.product_id === product_id,
  )

/** The product's current row, if it has the values that were sent. */
const findChangedRow = async (merId: Id, row: GoodsName, sent: Partial<MerchantGoodsRow>) =>
  ifMatches({ ...(await findRow(merId, row)) }, sent)

export const setGoodsShown = (merId: Id, row: GoodsName, is_show: Flag) =>
  withReadBack(HttpClient.post(path`merchant/${merId}/product/status/${row.product_id}`, { is_show }), () =>
    findChangedRow(merId, row, { is_show }),
  )
export const setGoodsRecommended = (merId: Id, row: GoodsName, is_good: Flag) =>
  withReadBack(HttpClient.post(path`merchant/${merId}/product/good/${row.product_id}`, { is_good }), () =>
    findChangedRow(merId, row, { is_good }),
  )
/** Moves the product to the recycle bin. */
export const recycleGoods = (merId: Id, row: GoodsName) =>
  withReadBack(HttpClient.post(path`merchant/${merId}/product/recycle/${row.product_id}`), () =>
    findRow(merId, row, 5 /* the recycle bin */),
  )
export const restoreGoods = (merId: Id, row: GoodsName) =>
  withReadBack(HttpClient.post(path`merchant/${merId}/product/restore/${row.product_id}`), () => findRow(merId, row))
/** Permanent. Only for products in the recycle bin. */
export const deleteGoods = (merId: Id, productId: Id) =>
  HttpClient.post(path`merchant/${merId}/product/delete/${productId}`)

export interface Attribute {
  name: string
  values: string[]
}

/** A variant, with one value per attribute in their order. */
export interface MerchantSku {
  values: string[]
  price: string
  stock: number
  /**
   * Pieces sold. To set a new `stock`, send the `sales` that the merchant has seen: the server then subtracts later
   * sales.
   */
  sales: number
}

/** All that a merchant can edit. */
export interface GoodsRecord {
  /** The first one is the main picture. */
  slider_image: string[]
  store_name: string
  /** Third-level category of the mall. */
  cate_id: number
  /** Category of the shop itself. 0: none. */
  mer_cate_id: number
  attributes: Attribute[]
  skus: MerchantSku[]
  /** Freight template. 0: free. */
  temp_id: number
  warranty_years: number
  is_tax_included: number
  is_good: Flag
  is_gift_bag: Flag
  /** Largest quantity per order. 0: no limit. */
  once_count: number
  sort: number
  /** HTML. */
  content: string
  video_link: string
}

export const getGoodsRecord = (merId: Id, productId: Id) =>
  HttpClient.get<GoodsRecord>(path`merchant/${merId}/product/detail/${productId}`)

/** Missing fields stay unchanged, in variants, too. A new product or variant needs all fields. */
export interface GoodsChange extends Partial<Omit<GoodsRecord, 'skus'>> {
  skus?: (Pick<MerchantSku, 'values'> & Partial<MerchantSku>)[]
}

export const createGoods = (merId: Id, record: GoodsChange) =>
  HttpClient.post<MerchantGoodsRow>(path`merchant/${merId}/product/create`, record)

/** The product's new row if the server has applied the change, otherwise `undefined`. */
function getChangedRow(
  record: GoodsRecord,
  { skus = [], ...changes }: GoodsChange,
): Partial<MerchantGoodsRow> | undefined {
  const currentSkus = skus.map(({ values, sales = 0 }) => {
    const sku = record.skus.find(other => other.values.join('\n') === values.join('\n'))
    // The stock before the pieces that were sold since the merchant read `sales`.
    return sku && { ...sku, stock: sku.stock + sku.sales - sales, sales }
  })
  if (!ifMatches({ ...record, skus: currentSkus }, { ...changes, skus })) return undefined
  return {
    image: record.slider_image[0],
    store_name: record.store_name,
    price: record.skus[0]?.price,
    stock: record.skus.reduce((sum, { stock }) => sum + stock, 0),
  }
}

export const updateGoods = (merId: Id, productId: Id, changes: GoodsChange) =>
  withReadBack(
    HttpClient.post<Partial<MerchantGoodsRow>>(path`merchant/${merId}/product/update/${productId}`, changes),
    async () => getChangedRow((await getGoodsRecord(merId, productId)).data, changes),
    '商品管理', // the page where the user can check an unknown outcome
  )

// Categories of the shop itself

export interface StoreCategory {
  store_category_id: number
  cate_name: string
  pic: string
  /** Parent category. 0: none. */
  pid: number
  is_show: Flag
  create_time: string
}

/** A row to save. A new one has no id. */
type NewOrExisting<Row, IdName extends keyof Row> = Omit<Row, IdName | 'create_time'> & { [Name in IdName]?: Id }

/**
 * After a lost reply, compares the sent row with the saved one. `idName` is the field with the id. A new row has none
 * to find it by, so its caller handles a lost reply.
 */
function saveWithReadBack<Row extends object, IdName extends keyof Row>(
  call: Promise<ApiEnvelope>,
  fetchRows: () => Promise<{ data: Row[] }>,
  idName: IdName,
  row: NewOrExisting<Row, IdName>,
) {
  if (!row[idName]) return call
  return withReadBack(call, async () => {
    const savedRow = (await fetchRows()).data.find(other => String(other[idName]) === String(row[idName]))
    return savedRow && ifMatches(savedRow, row)
  })
}

/** After a lost reply, checks that the row is gone. */
const deleteWithReadBack = <Row>(
  call: Promise<ApiEnvelope>,
  fetchRows: () => Promise<{ data: Row[] }>,
  idName: keyof Row,
  id: Id,
) => withReadBack(call, async () => (await fetchRows()).data.every(row => String(row[idName]) !== String(id)))

export const getStoreCategories = (merId: Id) => HttpClient.getList<StoreCategory>(path`merchant/${merId}/category/lst`)
export const saveStoreCategory = (merId: Id, category: NewOrExisting<StoreCategory, 'store_category_id'>) =>
  saveWithReadBack(
    HttpClient.post(path`merchant/${merId}/category/save`, category),
    () => getStoreCategories(merId),
    'store_category_id',
    category,
  )
export const deleteStoreCategory = (merId: Id, categoryId: Id) =>
  deleteWithReadBack(
    HttpClient.post(path`merchant/${merId}/category/delete/${categoryId}`),
    () => getStoreCategories(merId),
    'store_category_id',
    categoryId,
  )

// Templates for the variants of products (规格)

export interface SpecTemplate {
  template_id: number
  name: string
  attributes: Attribute[]
  create_time: string
}

export const getSpecTemplates = (merId: Id) => HttpClient.getList<SpecTemplate>(path`merchant/${merId}/attr/lst`)
export const saveSpecTemplate = (merId: Id, template: NewOrExisting<SpecTemplate, 'template_id'>) =>
  saveWithReadBack(
    HttpClient.post(path`merchant/${merId}/attr/save`, template),
    () => getSpecTemplates(merId),
    'template_id',
    template,
  )
export const deleteSpecTemplate = (merId: Id, templateId: Id) =>
  deleteWithReadBack(
    HttpClient.post(path`merchant/${merId}/attr/delete/${templateId}`),
    () => getSpecTemplates(merId),
    'template_id',
    templateId,
  )

// Freight

/** A province. */
export interface Area {
  id: number
  name: string
}

/** Freight to some provinces. Without `areas`, the rule for all others. */
export interface FreightRule {
  areas: Area[]
  /** `first_price` covers the first pieces (`first`). Every `more` further pieces cost `more_price`. */
  first: number
  first_price: string
  more: number
  more_price: string
}

export interface FreightTemplate {
  temp_id: number
  name: string
  info: string
  /** 0: by quantity, 1: a fixed price per order (`first_price`). */
  type: Flag
  region: FreightRule[]
  /** 1: delivery to the provinces in `free` is free. */
  appoint: Flag
  free: Area[]
  /** 0: delivers everywhere, 1: not to `undelivery_areas`, 2: only to provinces in `region`. */
  undelivery: 0 | 1 | 2
  undelivery_areas: Area[]
  create_time: string
}

export const getFreightTemplates = (merId: Id) =>
  HttpClient.getList<FreightTemplate>(path`merchant/${merId}/shipping/lst`)
export const saveFreightTemplate = (merId: Id, template: NewOrExisting<FreightTemplate, 'temp_id'>) =>
  saveWithReadBack(
    HttpClient.post(path`merchant/${merId}/shipping/save`, template),
    () => getFreightTemplates(merId),
    'temp_id',
    template,
  )
export const deleteFreightTemplate = (merId: Id, templateId: Id) =>
  deleteWithReadBack(
    HttpClient.post(path`merchant/${merId}/shipping/delete/${templateId}`),
    () => getFreightTemplates(merId),
    'temp_id',
    templateId,
  )
