/*
 * Lets the owner of a shop manage its products, categories, variant templates and freight
 * templates. Routes get the shop from `getOwnShopId` or the product from `findOwnProduct` before
 * they change anything, and both refuse other users. To save a product, `updateProduct` turns the
 * stored one into the form's format, lays the body over it, has `readRecord` check the result and
 * only then writes it back. Settings such as `sort`, `temp_id` and `removed` are kept apart from
 * the product, in `merchantFieldsOf`. Categories and templates are plain lists for all shops
 * together, changed through `upsertRow` and `deleteRow`.
 */
import type {
  Area,
  Attribute,
  FreightRule,
  FreightTemplate,
  GoodsRecord,
  MerchantGoodsRow,
  MerchantSku,
  SpecTemplate,
  StoreCategory,
} from '@/api/goodsAdmin'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { Call, JsonObject } from './routes'
import type { World } from './world'
import { freightTemplatesOf } from './world/freight'
import { goodsOf, productOf, stockOf, formatYuanWithCents } from './world/goods'
import type { Product, Sku } from './world/goods'
import { merchantFieldsOf } from './world/merchantFields'
import { shopsOf } from './world/shops'
import { formatTime } from './world/time'
import { worldState } from './world/worldState'

export const routes = createRoutes()

type ShopContext = Pick<Call, 'world' | 'user' | 'params'>

/** Returns the shop's id. Refuses anyone but its owner. */
function getOwnShopId({ world, user, params }: ShopContext) {
  // An unknown shop is refused like somebody else's: without a shop, `shop?.owner` is undefined
  // and equals no user's id.
  const shop = shopsOf(world).get(Number(params.mer))
  return shop?.owner === user.uid ? shop.mer_id : refuse('只有店主可以管理这家店铺')
}

/** Merchants can't edit the products of flash sales, presales and other activities (`product_type` above 0). */
function findOwnProduct(call: ShopContext) {
  const mer_id = getOwnShopId(call)
  // Products in the recycle bin are still found, since they can be restored or deleted for good.
  // Those already deleted, and those of other shops, get the same answer as an unknown id.
  const product = productOf(call.world, call.params.id)
  if (
    !product ||
    product.mer_id !== mer_id ||
    product.product_type ||
    merchantFieldsOf(call.world, product).removed === 'deleted'
  )
    refuse('商品不存在')
  return product
}

/**
 * 1, '1' and true all give 1, while a missing value gives 0. Where a boolean is stored, callers
 * compare the result with 1.
 */
const toFlag = (value: unknown) => (Number(value) === 1 ? 1 : 0)
/**
 * `|| 0` replaces NaN, so this doesn't refuse anything. With a `max` of 99, 12.7 becomes 12, 150
 * becomes 99, and both -3 and a text without a number become 0.
 */
const readCount = (value: unknown, max: number) => Math.max(0, Math.min(max, Math.floor(Number(value)) || 0))

// Products

function toRow(world: World, product: Product): MerchantGoodsRow {
  // Prices are those of the first variant. `spec_type` is 1 if the product has attributes to
  // choose from.
  const { product_id, image, attributes, store_name, sales, skus, is_show, created_at } = product
  const { is_good, is_gift_bag } = merchantFieldsOf(world, product)
  return {
    product_id,
    image,
    spec_type: attributes.length ? 1 : 0,
    is_gift_bag: toFlag(is_gift_bag),
    store_name,
    stock: stockOf(product),
    sales,
    price: formatYuanWithCents(skus[0]!.price),
    ot_price: formatYuanWithCents(skus[0]!.ot_price),
    is_show: toFlag(is_show),
    status: 1, // the merchant may change `is_show`
    is_good: toFlag(is_good),
    create_time: formatTime(created_at),
  }
}

/** By number of the tab. 1: on sale, 3: sold out. The recycle bin is 5, and other tabs show all products. */
const tabFilters: Record<string, (product: Product) => boolean> = {
  // A product that is shown but has no stock is in tab 3 and not in this one.
  1: product => product.is_show && stockOf(product) > 0,
  3: product => stockOf(product) === 0,
}

routes.get<{ list: MerchantGoodsRow[]; count: number }>('merchant/:mer/product/lst', call => {
  const { world, query } = call
  const mer_id = getOwnShopId(call)
  const fieldsOf = (product: Product) => merchantFieldsOf(world, product)
  // `removed` has to match exactly: `bin` in tab 5 and undefined in the others, so deleted
  // products appear in none. The merchant's own `sort` decides the order first, higher numbers
  // leading, then the newer product. The id settles ties, which keeps pages stable when products
  // were created at the same time.
  const products = [...goodsOf(world).products.values()]
    .filter(
      product =>
        product.mer_id === mer_id &&
        !product.product_type &&
        fieldsOf(product).removed === (query.type === '5' ? 'bin' : undefined) &&
        (tabFilters[query.type ?? '']?.(product) ?? true) &&
        (!query.mer_cate_id || fieldsOf(product).mer_cate_id === Number(query.mer_cate_id)) &&
        product.store_name.toLowerCase().includes(toTrimmedText(query.keyword).toLowerCase()),
    )
    .sort(
      (one, other) =>
        fieldsOf(other).sort - fieldsOf(one).sort ||
        other.created_at - one.created_at ||
        other.product_id - one.product_id,
    )
  return paged(products, query, product => toRow(world, product))
})

routes.post('merchant/:mer/product/status/:id', call => {
  const product = findOwnProduct(call)
  // `findOwnProduct` also returns products in the bin, so they have to be turned away here.
  if (merchantFieldsOf(call.world, product).removed) refuse('请先从回收站恢复商品')
  product.is_show = toFlag(call.body.is_show) === 1
  return reply(product.is_show ? '上架成功' : '下架成功')
})

routes.post('merchant/:mer/product/good/:id', call => {
  const fields = merchantFieldsOf(call.world, findOwnProduct(call))
  fields.is_good = toFlag(call.body.is_good) === 1
  return reply(fields.is_good ? '已推荐' : '已取消推荐')
})

routes.post('merchant/:mer/product/recycle/:id', call => {
  const product = findOwnProduct(call)
  // Together with the check in the status route, this keeps products in the bin hidden.
  if (product.is_show) refuse('请先下架商品')
  merchantFieldsOf(call.world, product).removed = 'bin'
  return reply('已移到回收站')
})

routes.post('merchant/:mer/product/restore/:id', call => {
  // The product comes back hidden, as `is_show` isn't touched. Deleted products can't be restored,
  // because `findOwnProduct` doesn't return them.
  merchantFieldsOf(call.world, findOwnProduct(call)).removed = undefined
  return reply('恢复成功')
})

routes.post('merchant/:mer/product/delete/:id', call => {
  const fields = merchantFieldsOf(call.world, findOwnProduct(call))
  if (fields.removed !== 'bin') refuse('请先把商品移到回收站')
  // The product is only marked and stays in the map. Favourites, visits and bundles look products
  // up by id without a fallback, so removing it there would break them.
  fields.removed = 'deleted'
  return reply('删除成功')
})

/**
 * `sales` is more than information: when it comes back with the form, `readSkus` uses it to see
 * how much was sold in the meantime.
 */
const toMerchantSku = ({ values, price, stock, sold = 0 }: Sku): MerchantSku => ({
  values,
  price: formatYuanWithCents(price),
  stock,
  sales: sold,
})

/**
 * Also the starting point of `updateProduct`, so names have to be those that `readRecord` and
 * `updateProduct` read, such as `once_count` for `once_max_count`. If a field were left out here,
 * saving without it would reset it.
 */
function goodsRecord(world: World, product: Product): GoodsRecord {
  const { is_good, is_gift_bag, sort, mer_cate_id, temp_id } = merchantFieldsOf(world, product)
  const {
    slider_image,
    store_name,
    cate_id,
    attributes,
    skus,
    warranty_years,
    is_tax_included,
    once_max_count,
    content,
    video_link,
  } = product
  return {
    slider_image,
    store_name,
    cate_id,
    mer_cate_id,
    attributes,
    skus: skus.map(toMerchantSku),
    temp_id,
    warranty_years,
    is_tax_included,
    is_good: toFlag(is_good),
    is_gift_bag: toFlag(is_gift_bag),
    once_count: once_max_count,
    sort,
    content,
    video_link,
  }
}

routes.get<GoodsRecord>('merchant/:mer/product/detail/:id', call => goodsRecord(call.world, findOwnProduct(call)))

const MAX_SKUS = 100

/**
 * Used for products and for templates. Anything but a list counts as no attributes, which is valid
 * for a product with a single variant.
 */
function readAttributes(value: unknown): Attribute[] {
  const rows = Array.isArray(value) ? (value as JsonObject[]) : []
  // Values are trimmed before the `Set` compares them, so 64G with and without a space at the end
  // is one value.
  const attributes = rows.map(({ name, values }) => ({
    name: toTrimmedText(name),
    values: [...new Set((Array.isArray(values) ? values : []).map(toTrimmedText))],
  }))
  if (attributes.some(({ name, values }) => !name || !values.length || values.includes(''))) refuse('请把规格填写完整')
  // The number of combinations is the product of the numbers of values: 3 sizes and 2 speeds give
  // 6, while three attributes with 5 values each would give 125 and are refused. This runs before
  // `combineValues` builds the list, which could otherwise become huge.
  if (attributes.reduce((count, { values }) => count * values.length, 1) > MAX_SKUS)
    refuse(`规格组合不能超过${MAX_SKUS}个`)
  return attributes
}

/** All combinations. The first attribute changes slowest. */
const combineValues = (attributes: Attribute[]) =>
  attributes.reduce<string[][]>(
    (combinations, { values }) => combinations.flatMap(combination => values.map(value => [...combination, value])),
    [[]],
  )

/**
 * The line break keeps the borders between values: without it, ab and c would equal a and bc.
 */
const isSame = (one: readonly string[], other: readonly string[]) => one.join('\n') === other.join('\n')

/**
 * Reads one variant for each combination of attributes. Existing variants keep their `unique`, so that cart lines stay
 * valid.
 */
function readSkus(
  value: unknown,
  attributes: Attribute[],
  image: string,
  { product_id, skus: existingSkus }: Pick<Product, 'product_id' | 'skus'>,
): Sku[] {
  const rows = (Array.isArray(value) ? value : []) as MerchantSku[]
  // Lists show the first variant. Existing variants keep their order, so that other changes don't replace it.
  const positionOf = (values: string[]) => {
    // New combinations share the position after all existing variants.
    const index = existingSkus.findIndex(sku => isSame(sku.values, values))
    return index < 0 ? existingSkus.length : index
  }
  // `sort` is stable, so new combinations keep the order of `combineValues` among themselves. If
  // only the second of two values had a variant so far, that variant stays first and the new one
  // follows.
  const combinations = combineValues(attributes).sort((one, other) => positionOf(one) - positionOf(other))
  // New variants are numbered, such as 12-1. Those of the seed data have letters instead.
  let lastNumber = Math.max(0, ...existingSkus.map(({ unique }) => Number(unique.split('-')[1]) || 0))
  // Without attributes there is one empty combination, so the result has at least one variant.
  // Lists and rows read the first one without checking.
  return combinations.map(values => {
    const existing = existingSkus.find(sku => isSame(sku.values, values))
    // `attributes` were trimmed when they were read, so the values of the rows need the same to
    // match.
    const row = rows.find(one => Array.isArray(one.values) && isSame(one.values.map(toTrimmedText), values))
    // What was submitted replaces what is stored. An existing variant without a row keeps its
    // price and stock, but a new one has no price then and is refused below.
    const submitted = { ...(existing && toMerchantSku(existing)), ...row }
    // Yuan to cents. The rounding is needed because 19.99 * 100 is 1998.9999999999998.
    const price = Math.round(Number(submitted.price) * 100)
    const stock = Number(submitted.stock)
    // Negated as a whole so that NaN, for which both comparisons are false, is refused as well.
    // The price has to stay below 100 million yuan.
    if (!(price > 0 && price < 1e10)) refuse('请填写正确的价格')
    if (!Number.isInteger(stock) || stock < 0 || stock > 999_999) refuse('请填写正确的库存')
    // If the form was loaded at 5 sold with a stock of 20, and 7 are sold when it is saved, then 2
    // went in between: a submitted stock of 20 is stored as 18. For new variants the difference is
    // 0 unless the row has `sales`.
    const soldSinceLoading = (existing?.sold ?? 0) - Number(submitted.sales ?? 0) // since the merchant loaded the form
    // `rest` carries over what the form doesn't have, such as `unique` and `sold`. The number only
    // goes up for new variants, because the right side of `??` isn't evaluated for existing ones.
    // Below, the original price rises with the price if it would otherwise be lower.
    const { svip_price, ...rest } = existing ?? { unique: `${product_id}-${++lastNumber}`, ot_price: price }
    return {
      ...rest,
      values,
      price,
      ot_price: Math.max(price, rest.ot_price),
      ...(svip_price && svip_price < price && { svip_price }), // the members' price ends when it is no longer lower
      stock: Math.max(0, stock - soldSinceLoading),
      image,
    }
  })
}

/** Fields that don't come from the merchant's form. */
type FieldOutsideForm =
  | 'product_id'
  | 'product_type'
  | 'mer_id'
  | 'store_info'
  | 'unit_name'
  | 'brand'
  | 'filterValues'
  | 'params'
  | 'postage'
  | 'sales'
  | 'browse'
  | 'extension'
  | 'created_at'
  | 'is_show'
  | 'is_remote'
  | 'activity'

/**
 * Only reads and checks, without changing `product`. The return type helps when `Product` gets
 * another required field: the code doesn't compile until the field is either read here or listed
 * in `FieldOutsideForm`.
 */
function readRecord({ world }: ShopContext, body: JsonObject, product: Product): Omit<Product, FieldOutsideForm> {
  // At most nine pictures. The first one becomes the main picture and that of all variants.
  const pictures = (Array.isArray(body.slider_image) ? body.slider_image : [])
    .map(toTrimmedText)
    .filter(Boolean)
    .slice(0, 9)
  const cate_id = Number(body.cate_id)
  // Only categories of the third level can be chosen, not their parents.
  const isLeaf = goodsOf(world).categories.some(first =>
    first.children.some(second => second.children.some(leaf => leaf.store_category_id === cate_id)),
  )
  if (!pictures.length) refuse('请上传商品图片')
  if (!toTrimmedText(body.store_name)) refuse('请填写商品名称')
  if (!isLeaf) refuse('请选择商品分类')
  const attributes = readAttributes(body.attributes)
  // 0 stands for no limit, and the minimum then becomes 0 as well. With a limit of 3, a stored
  // minimum of 5 falls to 3 and one of 0 rises to 1.
  const limit = readCount(body.once_count, 999_999)
  return {
    image: pictures[0]!,
    slider_image: pictures,
    store_name: toTrimmedText(body.store_name).slice(0, 100),
    cate_id,
    attributes,
    skus: readSkus(body.skus, attributes, pictures[0]!, product),
    warranty_years: readCount(body.warranty_years, 99),
    is_tax_included: ([0, 1, 2] as const).find(value => value === Number(body.is_tax_included)) ?? 0,
    // The app uses a maximum only together with a minimum.
    once_min_count: limit ? Math.max(1, Math.min(product.once_min_count, limit)) : 0,
    once_max_count: limit,
    content: toTrimmedText(body.content),
    video_link: toTrimmedText(body.video_link),
  }
}

/** Missing fields stay unchanged. */
function updateProduct(call: ShopContext & Pick<Call, 'body'>, mer_id: number, product: Product) {
  const { world } = call
  // For a new product the record only has the empty defaults of `newProduct`, so its name,
  // pictures and category have to come from the body.
  const body = { ...goodsRecord(world, product), ...call.body }
  // `readRecord` finishes before `Object.assign` starts, so a refused form leaves the product as
  // it was.
  Object.assign(product, readRecord(call, body, product))
  const fields = merchantFieldsOf(world, product)
  // An id that isn't among this shop's categories becomes 0, no category, instead of refusing the
  // form.
  const mer_cate_id =
    shopCategories.of(world).find(one => one.mer_id === mer_id && one.store_category_id === Number(body.mer_cate_id))
      ?.store_category_id ?? 0
  // Restricted to the shop's own templates in the same way. The comparison with `fields.temp_id`
  // needs the old value, so it has to come before the fields are overwritten.
  const temp_id =
    freightTemplatesOf(world).find(one => one.mer_id === mer_id && one.temp_id === Number(body.temp_id))?.temp_id ?? 0
  // The fixed freight ends with the first change: from then on, no template means free shipping.
  if (temp_id !== fields.temp_id) product.postage = 0
  // `removed` isn't among these fields, and `is_show` isn't read from the form either: saving
  // neither takes a product out of the bin nor puts it on sale.
  Object.assign(fields, {
    is_good: toFlag(body.is_good) === 1,
    is_gift_bag: toFlag(body.is_gift_bag) === 1,
    sort: readCount(body.sort, 999_999),
    mer_cate_id,
    temp_id,
  })
}

/**
 * Not usable before `updateProduct` has filled it, as it has no variants. `product_type` 0 keeps
 * it editable for the merchant, and with `is_show` it is shown from the start.
 */
const newProduct = (product_id: number, mer_id: number, now: number): Product => ({
  product_id,
  product_type: 0,
  mer_id,
  cate_id: 0,
  store_name: '',
  store_info: '',
  image: '',
  slider_image: [],
  video_link: '',
  unit_name: '件',
  brand: '',
  attributes: [],
  skus: [],
  filterValues: {},
  params: [],
  content: '',
  warranty_years: 0,
  postage: 0,
  is_tax_included: 0,
  once_min_count: 0,
  once_max_count: 0,
  sales: 0,
  browse: 0,
  extension: 0,
  created_at: now,
  is_show: true,
  is_remote: false,
})

routes.post<MerchantGoodsRow>('merchant/:mer/product/create', call => {
  const { world } = call
  const mer_id = getOwnShopId(call)
  const { products } = goodsOf(world)
  const product = newProduct(world.createId(), mer_id, world.now())
  // Filled before it is added to the map. If the form is refused, no product without variants is
  // left behind for the lists to stumble over.
  updateProduct(call, mer_id, product)
  products.set(product.product_id, product)
  return reply('添加成功', toRow(world, product))
})

routes.post<MerchantGoodsRow>('merchant/:mer/product/update/:id', call => {
  const product = findOwnProduct(call)
  updateProduct(call, product.mer_id, product)
  return reply('保存成功', toRow(call.world, product))
})

// Categories, templates and freight, which are stored alike

type Owned<Row> = Row & { mer_id: number }

/** The shop whose categories and templates are in the seed data. It belongs to 何以川. */
const SEEDED_SHOP_ID = 7

/** `pid` is the parent's position in this list, from 1. */
const categorySeeds: [name: string, picture: string, pid?: number][] = [
  ['现货显卡', 'gpu'],
  ['整机与准系统', 'server'],
  ['现货内存', 'ram'],
  ['配件', 'riser'],
  ['转接与线材', 'nvlink', 4],
]
/**
 * Ids follow the order of the seeds, from 1, so the position in `pid` is also the parent's id: 4
 * is 配件.
 */
const shopCategories = worldState('shop categories', world =>
  categorySeeds.map(([cate_name, picture, pid = 0], index): Owned<StoreCategory> => ({
    mer_id: SEEDED_SHOP_ID,
    store_category_id: index + 1,
    cate_name,
    pid,
    pic: `/art/goods-${picture}.svg`,
    is_show: 1,
    create_time: formatTime(world.startedAt),
  })),
)

const specTemplates = worldState('spec templates', (world): Owned<SpecTemplate>[] =>
  [
    {
      name: '服务器内存',
      attributes: [
        { name: '容量', values: ['32G', '64G', '128G'] },
        { name: '频率', values: ['4800', '5600'] },
      ],
    },
    { name: '成色', attributes: [{ name: '成色', values: ['全新', '拆机九五新'] }] },
  ].map((template, index) => ({
    ...template,
    mer_id: SEEDED_SHOP_ID,
    template_id: index + 1,
    create_time: formatTime(world.startedAt),
  })),
)

/** Updates the row with this id, or adds a new one. */
function upsertRow<Row extends { mer_id: number; create_time: string }, Key extends keyof Row>(
  world: World,
  rows: Row[],
  key: Key,
  id: unknown,
  row: Omit<Row, Key | 'create_time'> & { mer_id: number },
) {
  // A missing id or 0 adds a row. As `mer_id` has to match too, the id of another shop's row is
  // refused like an unknown one.
  const existing = id
    ? (rows.find(one => one.mer_id === row.mer_id && one[key] === Number(id)) ?? refuse('内容不存在或已删除'))
    : undefined
  // Changes the stored row in place. `row` has neither the id nor `create_time`, so both stay.
  if (existing) return Object.assign(existing, row)
  // Ids are counted over the rows of all shops, so they are unique in the whole list and start at
  // 1 if it is empty.
  const newRow = {
    ...row,
    [key]: Math.max(0, ...rows.map(one => Number(one[key]))) + 1,
    create_time: formatTime(world.now()),
  } as unknown as Row
  rows.push(newRow)
  return newRow
}

/**
 * Takes the stored list itself, not a result of `filterByShop`: `splice` on a copy would delete
 * nothing. An id that isn't found gets the same answer, so the request can be repeated.
 */
function deleteRow<Row extends { mer_id: number }>(rows: Row[], key: keyof Row, mer_id: number, id: unknown) {
  const index = rows.findIndex(row => row.mer_id === mer_id && row[key] === Number(id))
  if (index >= 0) rows.splice(index, 1)
  return reply('删除成功')
}

const filterByShop = <Row extends { mer_id: number }>(rows: Row[], mer_id: number) =>
  rows.filter(row => row.mer_id === mer_id)
/**
 * Includes hidden, removed and deleted products as well as those of activities. Callers have to
 * exclude what they don't want.
 */
const productsOfShop = (world: World, mer_id: number) =>
  [...goodsOf(world).products.values()].filter(product => product.mer_id === mer_id)

routes.get<StoreCategory[]>('merchant/:mer/category/lst', call =>
  filterByShop(shopCategories.of(call.world), getOwnShopId(call)),
)

routes.post('merchant/:mer/category/save', call => {
  const { world, body } = call
  const mer_id = getOwnShopId(call)
  // Only this shop's categories, so other shops may use the same names.
  const categories = filterByShop(shopCategories.of(world), mer_id)
  const cate_name = toTrimmedText(body.cate_name)
  const pid = Number(body.pid) || 0
  // NaN if the id is missing. It equals no category's id, so the name is compared with all of
  // them, and `upsertRow` takes it as a new category.
  const id = Number(body.store_category_id)
  if (!cate_name || cate_name.length > 12) refuse('分类名称为 1 到 12 个字')
  if (categories.some(one => one.cate_name === cate_name && one.store_category_id !== id)) refuse('已有同名分类')
  // The parent has to be in this shop, at the top level and not the category itself. A parent that
  // doesn't exist gives undefined, which isn't 0 either.
  const isParentTopLevel = pid !== id && categories.find(one => one.store_category_id === pid)?.pid === 0
  // Moving a category that has children below another one would create a third level. With a `pid`
  // of 0, neither condition matters.
  const hasChildren = id > 0 && categories.some(one => one.pid === id)
  if (pid && (!isParentTopLevel || hasChildren)) refuse('店铺分类最多两级')
  upsertRow(world, shopCategories.of(world), 'store_category_id', id, {
    mer_id,
    cate_name,
    pid,
    pic: toTrimmedText(body.pic),
    is_show: toFlag(body.is_show),
  })
  return reply('保存成功')
})

routes.post('merchant/:mer/category/delete/:id', call => {
  const mer_id = getOwnShopId(call)
  const id = Number(call.params.id)
  if (filterByShop(shopCategories.of(call.world), mer_id).some(({ pid }) => pid === id)) refuse('请先删除下级分类')
  // Done before the category is deleted. New ids are one above the highest, so a later category
  // can get this id again, and products that still had it would turn up there.
  for (const product of productsOfShop(call.world, mer_id)) {
    const fields = merchantFieldsOf(call.world, product)
    if (fields.mer_cate_id === id) fields.mer_cate_id = 0
  }
  return deleteRow(shopCategories.of(call.world), 'store_category_id', mer_id, id)
})

routes.get<SpecTemplate[]>('merchant/:mer/attr/lst', call =>
  filterByShop(specTemplates.of(call.world), getOwnShopId(call)),
)

routes.post('merchant/:mer/attr/save', call => {
  const { world, body } = call
  const mer_id = getOwnShopId(call)
  const attributes = readAttributes(body.attributes)
  const name = toTrimmedText(body.name)
  if (!name) refuse('请填写模板名称')
  // `readAttributes` accepts an empty list, which suits a product with one variant but leaves a
  // template without content.
  if (!attributes.length) refuse('请添加规格')
  upsertRow(world, specTemplates.of(world), 'template_id', body.template_id, { mer_id, name, attributes })
  return reply('保存成功')
})

routes.post('merchant/:mer/attr/delete/:id', call =>
  deleteRow(specTemplates.of(call.world), 'template_id', getOwnShopId(call), call.params.id),
)

routes.get<FreightTemplate[]>('merchant/:mer/shipping/lst', call =>
  filterByShop(freightTemplatesOf(call.world), getOwnShopId(call)),
)

const readAreas = (value: unknown): Area[] =>
  (Array.isArray(value) ? (value as JsonObject[]) : []).map(({ id, name }) => ({
    id: Number(id),
    name: toTrimmedText(name),
  }))

function readRule({ areas, first, first_price, more, more_price }: JsonObject): FreightRule {
  // Freight stays a text in yuan, unlike the prices of products: 8 becomes 8.00. A missing price
  // gives NaN, which fails both comparisons and is refused, as are negative prices and those from
  // a million.
  const readPrice = (value: unknown) =>
    Number(value) >= 0 && Number(value) < 1e6 ? Number(value).toFixed(2) : refuse('请填写正确的运费')
  // `first` and `more` are at least 1, even if 0 or nothing was entered.
  return {
    areas: readAreas(areas),
    first: Math.max(1, readCount(first, 9999)),
    first_price: readPrice(first_price),
    more: Math.max(1, readCount(more, 9999)),
    more_price: readPrice(more_price),
  }
}

routes.post('merchant/:mer/shipping/save', call => {
  const { world, body } = call
  const mer_id = getOwnShopId(call)
  // The rules are read before anything is stored, so one wrong price refuses the whole template.
  const region = (Array.isArray(body.region) ? (body.region as JsonObject[]) : []).map(readRule)
  if (!toTrimmedText(body.name)) refuse('请填写模板名称')
  if (!region.length) refuse('请设置配送区域及运费')
  // Any `undelivery` other than 0, 1 or 2 is stored as 0.
  upsertRow(world, freightTemplatesOf(world), 'temp_id', body.temp_id, {
    mer_id,
    name: toTrimmedText(body.name),
    info: toTrimmedText(body.info),
    type: toFlag(body.type),
    region,
    appoint: toFlag(body.appoint),
    free: readAreas(body.free),
    undelivery: ([0, 1, 2] as const).find(value => value === Number(body.undelivery)) ?? 0,
    undelivery_areas: readAreas(body.undelivery_areas),
  })
  return reply('保存成功')
})

routes.post('merchant/:mer/shipping/delete/:id', call => {
  const mer_id = getOwnShopId(call)
  const id = Number(call.params.id)
  // Products in the bin and deleted ones don't keep a template from being deleted, since `removed`
  // is set for both.
  const isUsed = productsOfShop(call.world, mer_id).some(
    product => merchantFieldsOf(call.world, product).temp_id === id && !merchantFieldsOf(call.world, product).removed,
  )
  if (isUsed) refuse('有商品正在使用这个模板，请先为它们更换运费模板')
  return deleteRow(freightTemplatesOf(call.world), 'temp_id', mer_id, id)
})
