import { asSent, change } from '@/session/change'
import { HttpClient } from '@/session/request'
import type { ApiEnvelope } from '@/session/request'
import { path } from './parameters'
import type { Id, List, Paging } from './parameters'

/**
 * What a merchant does with the goods of their own shop. Every call names the shop; the server answers only its owner.
 * Money is in yuan, as a text.
 */

type Flag = 0 | 1

/** A product as the merchant's own lists show it. */
export interface MerchantGoodsRow {
  product_id: number
  image: string
  /** 1 has several variants. */
  spec_type: Flag
  is_gift_bag: Flag
  store_name: string
  stock: number
  sales: number
  price: string
  ot_price: string
  /** On the shelf. */
  is_show: Flag
  /** 1: the merchant may put it on the shelf and take it down. */
  status: number
  /** Recommended in the shop. */
  is_good: Flag
  create_time: string
}

/** On sale, sold out, in the bin. */
export type GoodsKind = 1 | 3 | 5

export const getMerchantGoods = (merId: Id, query: Paging & { type?: GoodsKind, keyword?: string, mer_cate_id?: Id }) =>
  HttpClient.get<List<MerchantGoodsRow>>(path`merchant/${merId}/product/lst`, query)

type Named = Pick<MerchantGoodsRow, 'product_id' | 'store_name'>

/** How the lists show it by now; nothing where it isn't among them. */
const findRow = async (merId: Id, { product_id, store_name }: Named, type?: GoodsKind) =>
  (await getMerchantGoods(merId, { type, keyword: store_name, page: 1, limit: 100 })).data.list.find(row => row.product_id === product_id)

export const setGoodsShown = (merId: Id, row: Named, is_show: Flag) =>
  change(HttpClient.post(path`merchant/${merId}/product/status/${row.product_id}`, { is_show }), async () => asSent({ ...await findRow(merId, row) }, { is_show }))
export const setGoodsRecommended = (merId: Id, row: Named, is_good: Flag) =>
  change(HttpClient.post(path`merchant/${merId}/product/good/${row.product_id}`, { is_good }), async () => asSent({ ...await findRow(merId, row) }, { is_good }))
export const recycleGoods = (merId: Id, row: Named) => change(HttpClient.post(path`merchant/${merId}/product/recycle/${row.product_id}`), () => findRow(merId, row, 5))
export const restoreGoods = (merId: Id, row: Named) => change(HttpClient.post(path`merchant/${merId}/product/restore/${row.product_id}`), () => findRow(merId, row))
/** For good, and only from the bin. */
export const deleteGoods = (merId: Id, productId: Id) => HttpClient.post(path`merchant/${merId}/product/delete/${productId}`)

export interface Attribute {
  name: string
  values: string[]
}

/** One thing to buy: one value for each attribute, in their order. */
export interface OwnSku {
  values: string[]
  price: string
  stock: number
  /** How many are sold. Who says how many are left also sends this as they have seen it: what is sold since stays sold. */
  sales: number
}

/** Everything that a merchant says about a product. */
export interface GoodsRecord {
  /** The first one is the main picture. */
  slider_image: string[]
  store_name: string
  /** Of the mall, on its third level. */
  cate_id: number
  /** Of the shop itself; 0 for none. */
  mer_cate_id: number
  attributes: Attribute[]
  skus: OwnSku[]
  /** The freight template; 0 is free. */
  temp_id: number
  warranty_years: number
  is_tax_included: number
  is_good: Flag
  is_gift_bag: Flag
  /** How many one order takes; 0 is no limit. */
  once_count: number
  sort: number
  /** HTML. */
  content: string
  video_link: string
}

export const getGoodsRecord = (merId: Id, productId: Id) => HttpClient.get<GoodsRecord>(path`merchant/${merId}/product/detail/${productId}`)

/** What isn't named stays as it is, also of a variant. A new product or variant needs all. */
export interface GoodsChange extends Partial<Omit<GoodsRecord, 'skus'>> {
  skus?: (Pick<OwnSku, 'values'> & Partial<OwnSku>)[]
}

export const createGoods = (merId: Id, record: GoodsChange) => HttpClient.post<MerchantGoodsRow>(path`merchant/${merId}/product/create`, record)

/** What the lists show of it, if it is as it was to become. What is sold since stays sold: only the sum was set. */
function asChanged(record: GoodsRecord, { skus = [], ...sent }: GoodsChange): Partial<MerchantGoodsRow> | undefined {
  const now = skus.map(({ values, sales = 0 }) => {
    const known = record.skus.find(sku => sku.values.join('\n') === values.join('\n'))
    return known && { ...known, stock: known.stock + known.sales - sales, sales }
  })
  return asSent({ ...record, skus: now }, { ...sent, skus })
    && { image: record.slider_image[0], store_name: record.store_name, price: record.skus[0]?.price, stock: record.skus.reduce((sum, { stock }) => sum + stock, 0) }
}

export const updateGoods = (merId: Id, productId: Id, sent: GoodsChange) =>
  change(HttpClient.post<Partial<MerchantGoodsRow>>(path`merchant/${merId}/product/update/${productId}`, sent), async () => asChanged((await getGoodsRecord(merId, productId)).data, sent), '商品管理')

// The shop's own classes

export interface StoreClass {
  store_category_id: number
  cate_name: string
  pic: string
  /** The class above it; 0 for none. */
  pid: number
  is_show: Flag
  create_time: string
}

/** Without an id it is a new one. */
type Saved<Row, Key extends keyof Row> = Omit<Row, Key | 'create_time'> & { [Name in Key]?: Id }

/** What has an id stands in the list as it was sent. A new one is looked up by whoever adds it. */
const saved = <Row extends object, Key extends keyof Row>(call: Promise<ApiEnvelope>, list: () => Promise<{ data: Row[] }>, key: Key, row: Saved<Row, Key>) =>
  row[key] ? change(call, async () => asSent({ ...(await list()).data.find(one => String(one[key]) === String(row[key])) } as Row, row)) : call

const deleted = <Row>(call: Promise<ApiEnvelope>, list: () => Promise<{ data: Row[] }>, key: keyof Row, id: Id) =>
  change(call, async () => (await list()).data.every(row => String(row[key]) !== String(id)) || undefined)

export const getStoreClasses = (merId: Id) => HttpClient.getList<StoreClass>(path`merchant/${merId}/category/lst`)
export const saveStoreClass = (merId: Id, storeClass: Saved<StoreClass, 'store_category_id'>) =>
  saved(HttpClient.post(path`merchant/${merId}/category/save`, storeClass), () => getStoreClasses(merId), 'store_category_id', storeClass)
export const deleteStoreClass = (merId: Id, classId: Id) =>
  deleted(HttpClient.post(path`merchant/${merId}/category/delete/${classId}`), () => getStoreClasses(merId), 'store_category_id', classId)

// Specifications to use again

export interface SpecTemplate {
  template_id: number
  name: string
  attributes: Attribute[]
  create_time: string
}

export const getSpecTemplates = (merId: Id) => HttpClient.getList<SpecTemplate>(path`merchant/${merId}/attr/lst`)
export const saveSpecTemplate = (merId: Id, template: Saved<SpecTemplate, 'template_id'>) =>
  saved(HttpClient.post(path`merchant/${merId}/attr/save`, template), () => getSpecTemplates(merId), 'template_id', template)
export const deleteSpecTemplate = (merId: Id, templateId: Id) =>
  deleted(HttpClient.post(path`merchant/${merId}/attr/delete/${templateId}`), () => getSpecTemplates(merId), 'template_id', templateId)

// What sending costs

/** A province. */
export interface Area {
  id: number
  name: string
}

/** What sending to some provinces costs; without any, to everywhere else. */
export interface FreightRule {
  areas: Area[]
  /** So many pieces for the first price, and each further so many for the other one. */
  first: number
  first_price: string
  more: number
  more_price: string
}

export interface FreightTemplate {
  temp_id: number
  name: string
  info: string
  /** 0 by pieces, 1 the same for every order. */
  type: Flag
  region: FreightRule[]
  /** 1: some provinces are free. */
  appoint: Flag
  free: Area[]
  /** 0 sends everywhere, 1 not to `undelivery_areas`, 2 only to what `region` names. */
  undelivery: 0 | 1 | 2
  undelivery_areas: Area[]
  create_time: string
}

export const getFreightTemplates = (merId: Id) => HttpClient.getList<FreightTemplate>(path`merchant/${merId}/shipping/lst`)
export const saveFreightTemplate = (merId: Id, template: Saved<FreightTemplate, 'temp_id'>) =>
  saved(HttpClient.post(path`merchant/${merId}/shipping/save`, template), () => getFreightTemplates(merId), 'temp_id', template)
export const deleteFreightTemplate = (merId: Id, templateId: Id) =>
  deleted(HttpClient.post(path`merchant/${merId}/shipping/delete/${templateId}`), () => getFreightTemplates(merId), 'temp_id', templateId)
