/*
 * Answers requests for product lists, rankings, recommendations and details, and keeps the
 * favourites and visited products of users. Product lists and rankings start from `findGoods`,
 * whose result they sort, cut and convert, usually with `toGoodsItem`; `toDetail` extends the same
 * item. Prices are in cents inside and become texts in yuan on the way out. Favourites and visits
 * are stored as product ids in a state per user, newest first, and are converted only when they
 * are read.
 */
import type {
  BundleProduct,
  CollectionEntry,
  DiscountBundle,
  GoodsCategory,
  GoodsDetail,
  GoodsFilters,
  GoodsListQuery,
  GoodsPage,
  GoodsShop,
  GoodsSku,
  HotSearches,
  HotSearchGoods,
  MallGoodsItem,
  RankGoods,
  StoreType,
  VisitedGoods,
} from '@/api/goods'
import type { Paging } from '@/api/parameters'
import { createRoutes, paged, refuse, reply } from './routes'
import type { World } from './world'
import { addressesOf } from './world/addresses'
import { getBundleDiscount } from './world/cart'
import { canBeDelivered } from './world/checkout'
import { getCategoryPath, isCouponValidFor, couponsOf } from './world/coupons'
import { freightFor, isFreeShipping, isFreightRegional } from './world/freight'
import {
  goodsOf,
  isOnSale,
  productOf,
  productOfActivity,
  formatYuan,
  stockOf,
  formatYuanWithCents,
} from './world/goods'
import type { Bundle, Product, ProductType, Sku } from './world/goods'
import { isGiftBag } from './world/merchantFields'
import { DEMO_UID } from './world/seed/people'
import { followedShops, shopOf } from './world/shops'
import type { Shop } from './world/shops'
import { formatDay, formatTime } from './world/time'
import { worldStateById } from './world/worldState'

export const routes = createRoutes()

/** Seconds between the visits in the seed data. */
const VISIT_INTERVAL_SECONDS = 30_000

/** Favourites and visited products, newest first. 何以川 has some in the seed data. */
const savedGoodsOf = worldStateById('saved goods', (uid, world) => ({
  collected: uid === DEMO_UID ? [1, 22, 5, 9, 31] : [],
  visited: (uid === DEMO_UID ? [1, 16, 36, 5, 48, 9, 22, 60] : []).map((product_id, index) => ({
    product_id,
    visitedAt: world.now() - 3600 /* an hour */ - index * VISIT_INTERVAL_SECONDS,
  })),
}))

/** Fields that `toGoodsItem` leaves out, for some products or for all. Those of the shop are only in `merchant`. */
type OptionalField =
  | keyof NonNullable<MallGoodsItem['merchant']>
  | 'id'
  | 'store_product_id'
  | 'border_pic'
  | 'delivery_free'
  | 'activity'
  | 'svip_price'
  | 'show_svip_info'

/**
 * `activity.type` of products in lists, by `product_type`. Flash sales are 1 in both, group buys are 4 as
 * `product_type`, but 3 here.
 */
const activityTypes: Partial<Record<ProductType, number>> = { 1: 1, 4: 3 }

/**
 * Prices come from the first variant, so a product needs at least one, and its shop has to be in
 * `world.merchants`. Fields added by a conditional spread are missing, not null, when they don't
 * apply: a group buy (`product_type` 4) gets an `activity` of type 3, while a presale (2) has no
 * entry in `activityTypes` and gets none. A members' price of 0 counts as no members' price.
 */
export function toGoodsItem(
  world: World,
  product: Product,
): MallGoodsItem & Required<Omit<MallGoodsItem, OptionalField>> & { product_id: number; price: string } {
  const { product_id, product_type, mer_id, store_name, store_info, image, browse, extension, activity } = product
  const mainSku = product.skus[0]!
  const { mer_name } = world.merchants.get(mer_id)!
  const { is_trader, type_id, merchant_tags } = shopOf(world, mer_id)
  return {
    product_id,
    spu_id: product_id,
    product_type,
    activity_id: activity?.activity_id ?? 0,
    ...(activityTypes[product_type] && { activity: { type: activityTypes[product_type] } }),
    store_name,
    store_info,
    image,
    price: formatYuan(mainSku.price),
    ot_price: formatYuan(mainSku.ot_price),
    ...(mainSku.svip_price && {
      svip_price: formatYuan(mainSku.svip_price),
      show_svip_info: { show_svip_price: true },
    }),
    stock: stockOf(product),
    sales: product.sales,
    status: isOnSale(world, product) ? 1 : 0,
    stop_time: activity?.stop_time ?? 0,
    max_extension: extension ? formatYuan(extension) : '0',
    product: { browse },
    warranty_years: product.warranty_years,
    is_free_shipping: isFreeShipping(world, product) ? 1 : 0,
    is_tax_included: product.is_tax_included,
    issetCoupon: couponsOf(world).offers.some(coupon => coupon.left > 0 && isCouponValidFor(world, coupon, product)),
    merchant: { mer_id, mer_name, is_trader, type_id, merchant_tags },
  }
}

export const goodsPage = (world: World, products: Product[], query: Record<string, string>): GoodsPage =>
  paged(products, query, product => toGoodsItem(world, product))

routes.public.get<{ list: GoodsCategory[] }>('product/category/lst', ({ world }) => ({
  list: goodsOf(world).categories,
}))

// Lists

export const goodsComparators: Record<string, (one: Product, other: Product) => number> = {
  // A positive result puts `other` first. With 300 sales against 500 it is 200, so the product
  // with 500 leads.
  sales: (one, other) => other.sales - one.sales,
  browse: (one, other) => other.browse - one.browse,
  create_time: (one, other) => other.created_at - one.created_at,
  // Compares the first variants, whose price is also the one that lists show.
  price_asc: (one, other) => one.skus[0]!.price - other.skus[0]!.price,
  price_desc: (one, other) => other.skus[0]!.price - one.skus[0]!.price,
}

/**
 * `official` and `enterprise` exclude each other: a shop with `is_trader` 1 and `type_id` 2 is
 * only official. `personal` doesn't look at `is_trader`.
 */
export const storeTypeFilters: Record<StoreType, (shop: Shop) => boolean> = {
  official: ({ is_trader }) => is_trader === 1,
  enterprise: ({ is_trader, type_id }) => is_trader === 0 && type_id === 2,
  personal: ({ type_id }) => type_id === 1,
}

/** Queries contain objects and lists as JSON. */
function readJson<Value>(text: string, fallback: Value): Value {
  try {
    // The text `null` is valid JSON and gives null. Without the `??` it would get past the
    // fallback, and callers that read `length` would fail.
    return JSON.parse(text) ?? fallback
  } catch {
    return fallback
  }
}

/**
 * 0, or a text that isn't a number, matches all products. Otherwise the id may be anywhere in the
 * product's category path, so a parent category also finds what is in its subcategories. This is
 * why `cate_id` and `cate_pid` can share the condition.
 */
const inCategory = (id: string, world: World) => (product: Product) =>
  !Number(id) || getCategoryPath(world, product).includes(Number(id))

/** By field of the query: creates the condition that products have to meet. */
const filters: Record<
  Exclude<keyof GoodsListQuery, keyof Paging | 'order'>,
  (value: string, world: World) => (product: Product) => boolean
> = {
  /**
   * Every word has to occur in the name, the shop's name or the brand. Spaces there don't matter: RTX4090 finds RTX
   * 4090.
   */
  keyword(value, world) {
    // Only the searched text loses its spaces, the query is split at them. RTX 4090 becomes the
    // words rtx and 4090, and both occur in rtx4090. A space at the start or end gives an empty
    // word, which every text contains, so it doesn't narrow the search.
    const words = value.toLowerCase().split(/\s+/)
    return ({ store_name, mer_id, brand }) => {
      const text = `${store_name} ${world.merchants.get(mer_id)!.mer_name} ${brand}`.toLowerCase().replaceAll(' ', '')
      return words.every(word => text.includes(word))
    }
  },
  cate_id: inCategory,
  cate_pid: inCategory,
  mer_id: id => product => product.mer_id === Number(id),
  coupon_id(id, world) {
    // Looked up once, when the condition is created. An unknown coupon therefore refuses the whole
    // request instead of giving an empty list.
    const coupon = couponsOf(world).offers.find(({ coupon_id }) => coupon_id === Number(id)) ?? refuse('优惠券不存在')
    return product => isCouponValidFor(world, coupon, product)
  },
  // The query has yuan and products have cents: 99.5 becomes 9950. Both limits are inclusive and
  // look at the first variant. A text that isn't a number becomes NaN, and as comparisons with NaN
  // are false, nothing is found.
  price_on: yuan => product => product.skus[0]!.price >= Number(yuan) * 100,
  price_off: yuan => product => product.skus[0]!.price <= Number(yuan) * 100,
  store_types(value, world) {
    // No types, or unreadable JSON, means no restriction. Several types are alternatives. The `?.`
    // skips a type without a filter, so a list of only unknown types finds nothing.
    const types = readJson<StoreType[]>(value, [])
    return ({ mer_id }) => !types.length || types.some(type => storeTypeFilters[type]?.(shopOf(world, mer_id)))
  },
  merchant_tag: (tag, world) => product => shopOf(world, product.mer_id).merchant_tags.includes(tag),
  brands(value) {
    // Unlike in `keyword`, a brand has to match exactly, including upper and lower case.
    const brands = readJson<string[]>(value, [])
    return ({ brand }) => !brands.length || brands.includes(brand)
  },
  // `params` has the selected values by the name of their parameter. Products have them in `filterValues`: their own
  // `params` are for display.
  params(value) {
    // Values of one parameter are alternatives, but all parameters have to match. Selecting 32G
    // and 64G for one and 5600 for another finds products that have 5600 and either of the two
    // sizes. A parameter with an empty list of values is ignored.
    const params = Object.entries(readJson<Record<string, string[]>>(value, {}))
    return ({ filterValues }) =>
      params.every(([name, values]) => !values.length || values.includes(filterValues[name] ?? ''))
  },
}

/** Products on sale. Flash sales and group buys are only included in lists of a single shop, presales in none. */
export function findGoods(world: World, query: Record<string, string> = {}) {
  // Conditions are created once per call and then applied to each product. A missing or empty
  // field gives an empty list, which `flatMap` drops. Fields without a filter, such as `order` and
  // those for paging, are never looked at here.
  const conditions = Object.entries(filters).flatMap(([name, filter]) =>
    query[name] ? filter(query[name], world) : [],
  )
  // The keys of `activityTypes` decide which activities a shop's list includes, so a new entry
  // there changes these lists, too.
  const isIncluded = ({ product_type }: Product) =>
    product_type === 0 /* ordinary */ || (query.mer_id && activityTypes[product_type])
  // The result is a new array. Callers rely on this when they sort it in place, which would
  // otherwise disturb the stored products.
  return [...goodsOf(world).products.values()]
    .filter(product => isIncluded(product) && isOnSale(world, product) && !isGiftBag(world, product))
    .filter(product => conditions.every(matches => matches(product)))
}

routes.public.get<GoodsPage>('product/spu/lst', ({ world, query }) => {
  const products = findGoods(world, query)
  // Without a known `order`, products stay in the order in which they are stored.
  const comparator = goodsComparators[query.order ?? '']
  if (comparator) products.sort(comparator)
  return goodsPage(world, products, query)
})

/** Parameters with a single value are left out. */
routes.public.get<GoodsFilters>('product/spu/filters', ({ world, query }) => {
  // Takes the same query as the list, so the choices shrink with each selection to those that the
  // products found still have.
  const products = findGoods(world, query)
  // A product without the parameter adds an empty list and thus no value. The `Set` removes
  // duplicates and keeps the order of first appearance.
  const valuesOf = (name: string) => [...new Set(products.flatMap(({ filterValues }) => filterValues[name] ?? []))]
  return {
    brands: [...new Set(products.map(({ brand }) => brand).filter(Boolean))],
    params: [...new Set(products.flatMap(({ filterValues }) => Object.keys(filterValues)))]
      .map(name => ({ name, values: valuesOf(name) }))
      .filter(({ values }) => values.length > 1),
  }
})

routes.public.get<GoodsPage>('pc/rec_list', ({ world, query }) => {
  const currentProduct = productOf(world, query.product_id)
  const getTopCategory = (product: Product) => getCategoryPath(world, product)[0]
  const currentCategory = currentProduct && getTopCategory(currentProduct)
  // 1 for the same top category, otherwise 0. The difference decides first, and `||` moves on to
  // the views when it is 0: a product with 10 views in the current category comes before one with
  // 500 views in another.
  const getSimilarity = (product: Product) => Number(getTopCategory(product) === currentCategory)
  const products = findGoods(world)
    .filter(product => product !== currentProduct && stockOf(product) > 0)
    .sort((one, other) => getSimilarity(other) - getSimilarity(one) || other.browse - one.browse)
  return goodsPage(world, products, query)
})

routes.public.get<HotSearches>('product/hot_search', ({ world }) => {
  const toHotSearchGoods = ({ product_id, image, store_name, store_info }: Product): HotSearchGoods => ({
    product_id,
    image,
    store_name,
    store_info,
  })
  // Sorts before it cuts. The other way round, it would only rank the first products in storage
  // among themselves.
  const getMostViewed = (query: Record<string, string>, count: number) =>
    findGoods(world, query).sort(goodsComparators.browse).slice(0, count).map(toHotSearchGoods)
  return {
    keywords: ['RTX 4090', 'DDR5 64G', 'H100', '八卡整机', 'U.2', '400G', '液冷', 'EPYC 9654', '光模块', '硅脂'].map(
      keyword => ({ keyword }),
    ),
    today: getMostViewed({}, 10),
    categories: goodsOf(world)
      .categories.slice(0, 4)
      .map(({ cate_name, store_category_id }) => ({
        cate_name,
        list: getMostViewed({ cate_id: String(store_category_id) }, 10),
      })),
  }
})

// Without a category, the ranking covers all products that `findGoods` returns.
routes.public.get<{ list: RankGoods[] }>('product/ranking', ({ world, query }) => ({
  list: findGoods(world, { cate_id: query.cate_id ?? '' })
    .sort(goodsComparators.sales)
    .slice(0, 20)
    .map(({ product_id, product_type, image, store_name, sales, skus }) => ({
      product_id,
      spu_id: product_id,
      product_type,
      image,
      store_name,
      sales,
      price: formatYuan(skus[0]!.price),
      ot_price: formatYuan(skus[0]!.ot_price),
    })),
}))

// Products

const toSku = ({ price, ot_price, svip_price, down_price, quota, ...sku }: Sku, discount = 0): GoodsSku => ({
  ...sku,
  ...(quota && { quota_show: quota }),
  price: formatYuan(price - discount),
  ot_price: formatYuan(discount ? price : ot_price),
  ...(svip_price && !discount && { svip_price: formatYuan(svip_price) }),
  ...(down_price && { down_price: formatYuan(down_price) }),
})

const toAttributes = ({ attributes }: Product) =>
  attributes.map(({ name, values }) => ({ attr_name: name, attr_values: values }))

export function shopRecord(world: World, mer_id: number): GoodsShop {
  const { is_trader, type_id, merchant_tags, followers, score } = shopOf(world, mer_id)
  const { mer_name, mer_avatar } = world.merchants.get(mer_id)!
  // With `mer_id` in the query, flash sales and group buys count as well, so the number agrees
  // with the shop's own list. Each call goes through the products of all shops.
  const product_count = findGoods(world, { mer_id: String(mer_id) }).length
  return {
    mer_id,
    mer_name,
    mer_avatar,
    is_trader,
    type_id,
    merchant_tags,
    product_count,
    care_count: followers,
    product_score: score.toFixed(1),
  }
}

function toBundle(world: World, bundle: Bundle): DiscountBundle {
  // The price of the bundle is the sum of the prices stored with its `items`, not of the variants'
  // prices. A `stop_time` of 0 means that it doesn't end, which `is_time` 0 tells the app.
  const { discount_id, title, type, items, stop_time, is_limit, limit_num } = bundle
  return {
    discount_id,
    title,
    type,
    total_price: formatYuan(items.reduce((sum, { price }) => sum + price, 0)),
    is_time: stop_time ? 1 : 0,
    stop_time,
    is_limit,
    limit_num,
    discountsProduct: items.map(({ product_id }): BundleProduct => {
      // There is no fallback here: a bundle may only contain products that can be found by their
      // id.
      const product = productOf(world, product_id)!
      // With a discount, `toSku` shows the ordinary price as the original one and leaves out the
      // members' price. 10000 cents with a discount of 1500 become 85 yuan, with 100 yuan as
      // `ot_price`. A discount of 0 keeps the variant's own prices.
      const skus = product.skus.map(sku => toSku(sku, getBundleDiscount(world, bundle, product_id)))
      return {
        product_id,
        image: product.image,
        store_name: product.store_name,
        product: skus[0]!,
        attributes: toAttributes(product),
        skus,
      }
    }),
  }
}

/** Freight to the user's default address. */
function toFreight(
  world: World,
  product: Product,
  uid?: number,
): Pick<GoodsDetail, 'postage' | 'postage_grows' | 'postage_province' | 'undelivered' | 'order_model'> {
  if (product.is_remote) return { postage: formatYuanWithCents(0), order_model: 2 } // a remote service without delivery
  // The first address counts as the default one. Visitors, and users without an address, have none
  // and get the freight for an empty province.
  const address = uid === undefined ? undefined : addressesOf(world, uid)[0]
  const province = address?.province ?? ''
  // A missing result counts as 0 here and below, where the freight for 1000 pieces is compared
  // with this one: if it is higher, the freight depends on the quantity.
  const freight = freightFor(world, product, province) ?? 0
  // Needs an address. Without one, the product isn't reported as undelivered, because there is no
  // place to check.
  const undelivered = address !== undefined && !canBeDelivered(world, product, address)
  return {
    postage: formatYuanWithCents(freight),
    // Whether more pieces cost more freight.
    postage_grows: (freightFor(world, product, province, 1000) ?? 0) > freight,
    ...((undelivered || isFreightRegional(world, product)) && { postage_province: province }),
    undelivered,
  }
}

/**
 * Products that are no longer on sale still have details, with `is_sold` false. Bundles are
 * included if they contain the product and haven't ended. Teams of a group buy are only listed
 * while they are running and have free places: with 5 `people` and 3 members, `missing` is 2. A
 * team's members have to be in `world.people`.
 */
function toDetail(world: World, product: Product | undefined, uid?: number): GoodsDetail {
  // The three detail routes pass on what their lookup returns, so this one check covers an unknown
  // id in all of them. `refuse` doesn't return, so `product` is defined from here on.
  if (!product) refuse('商品不存在或已下架')
  const { product_id, activity, slider_image, video_link, content, params, once_min_count, once_max_count } = product
  // Products without an activity have neither, and the spreads below then add no fields.
  const { presale, groupBuy } = activity ?? {}
  // Drops the short `merchant` of lists, as details have the longer one from `shopRecord`.
  const { merchant: _, ...item } = toGoodsItem(world, product)
  return {
    ...item,
    slider_image,
    video_link,
    content,
    attributes: toAttributes(product),
    skus: product.skus.map(sku => toSku(sku)),
    params,
    ...toFreight(world, product, uid),
    once_min_count,
    once_max_count,
    is_sold: isOnSale(world, product),
    is_collect: uid !== undefined && savedGoodsOf(world, uid).collected.includes(product_id),
    merchant: shopRecord(world, product.mer_id),
    discounts: goodsOf(world)
      .bundles.filter(
        ({ items, stop_time }) =>
          items.some(one => one.product_id === product_id) && (!stop_time || stop_time > world.now()),
      )
      .map(bundle => toBundle(world, bundle)),
    ...(presale && {
      presale: {
        ...presale,
        final_start_time: formatTime(presale.final_start_time),
        final_end_time: formatTime(presale.final_end_time),
      },
    }),
    ...(groupBuy && {
      group_buy: {
        people: groupBuy.people,
        teams: groupBuy.teams
          .filter(({ uids, stop_time }) => uids.length < groupBuy.people && stop_time > world.now())
          .map(({ team_id, uids, stop_time }) => ({
            team_id,
            people: uids
              .map(memberId => world.people.get(memberId)!)
              .map(({ uid: memberId, nickname, avatar }) => ({ uid: memberId, nickname, avatar })),
            missing: groupBuy.people - uids.length,
            stop_time,
          })),
      },
    }),
  }
}

// Values of `product_type`.
const PRESALE = 2
const GROUP_BUY = 4

// Visitors have no uid, so for them `toDetail` reports no favourite and uses no address.
routes.public.get<GoodsDetail>('product/detail/:id', ({ world, user, params }) =>
  toDetail(world, productOf(world, params.id), user?.uid),
)
routes.public.get<GoodsDetail>('product/presell/detail/:id', ({ world, user, params }) =>
  toDetail(world, productOfActivity(world, PRESALE, params.id), user?.uid),
)
routes.public.get<GoodsDetail>('product/combination/detail/:id', ({ world, user, params }) =>
  toDetail(world, productOfActivity(world, GROUP_BUY, params.id), user?.uid),
)

// Favourites and history

const readIds = (value: unknown) => (Array.isArray(value) ? value : [value]).map(Number)

routes.get<{ list: CollectionEntry[]; count: number }>('collect/lst', ({ world, user, query }) => {
  // 2: shops, otherwise products.
  if (query.type === '2') {
    // Copied first, because `reverse` would otherwise change an array in place. The entries added
    // last come first.
    return paged([...followedShops(world, user.uid)].reverse(), query, mer_id => {
      const { mer_name, mer_avatar, ...shop } = shopRecord(world, mer_id)
      // The shop's three best-selling products, as a preview.
      const showProduct = findGoods(world, { mer_id: String(mer_id) })
        .sort(goodsComparators.sales)
        .slice(0, 3)
        .map(({ product_id, image }) => ({ product_id, image }))
      return {
        type_id: mer_id,
        merchant: { ...shop, mer_name, mer_avatar, is_del: 0, mer_state: 1, status: 1, showProduct },
      }
    })
  }
  // Favourites are already stored newest first, so they aren't reversed like the shops above.
  // Their products have to exist, which `collect/add` checks before it saves an id.
  return paged(savedGoodsOf(world, user.uid).collected, query, type_id => ({
    type_id,
    spu: toGoodsItem(world, productOf(world, type_id)!),
  }))
})

routes.post('collect/add', ({ world, user, body }) => {
  const savedGoods = savedGoodsOf(world, user.uid)
  const addedIds = readIds(body.type_id)
  // Checked before anything is saved: a single unknown id refuses the whole list.
  if (addedIds.some(id => !productOf(world, id))) refuse('商品不存在')
  // A `Set` keeps the first occurrence, so a product that is added again moves to the front
  // without a duplicate. Adding 5 and 9 to the list 9, 1 gives 5, 9, 1.
  savedGoods.collected = [...new Set([...addedIds, ...savedGoods.collected])]
  return reply('收藏成功')
})

routes.post('collect/delete', ({ world, user, body }) => {
  const savedGoods = savedGoodsOf(world, user.uid)
  const removedIds = readIds(body.type_id)
  // Ids that aren't in the list are ignored, so a repeated request has the same result.
  savedGoods.collected = savedGoods.collected.filter(id => !removedIds.includes(id))
  return reply('已取消收藏')
})

routes.get<{ list: VisitedGoods[]; count: number }>('user/history/lst', ({ world, user, query }) =>
  paged(savedGoodsOf(world, user.uid).visited, query, ({ product_id, visitedAt }) => ({
    day: formatDay(visitedAt),
    spu: toGoodsItem(world, productOf(world, product_id)!),
  })),
)

routes.post('user/history/delete', ({ world, user, body }) => {
  const savedGoods = savedGoodsOf(world, user.uid)
  const removedIds = readIds(body.product_id)
  savedGoods.visited = savedGoods.visited.filter(({ product_id }) => !removedIds.includes(product_id))
  return reply('删除成功')
})

routes.public.post('common/visit', ({ world, user, body }) => {
  // Visits to anything but a known product are ignored without an error.
  const product = body.type === 'product' ? productOf(world, body.type_id) : undefined
  if (!product) return
  // Counts every visit, including those of visitors without an account and repeated ones. The
  // history below has each product once.
  product.browse += 1
  if (!user) return
  const savedGoods = savedGoodsOf(world, user.uid)
  // The earlier entry is removed, so that a repeated visit moves the product to the front with the
  // new time. Beyond 200 products, the oldest visits drop out.
  savedGoods.visited = [
    { product_id: product.product_id, visitedAt: world.now() },
    ...savedGoods.visited.filter(({ product_id }) => product_id !== product.product_id),
  ].slice(0, 200)
})
