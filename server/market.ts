/*
 * Serves the market: price lists and charts, search, favourites, suppliers' quotes and custom
 * products. Handlers find products through the shared market world and turn them into API records
 * just before replying, while quotes, favourites and custom products are kept per world here.
 * Posting, listing, sharing and withdrawing quotes all work on the same live list of offers, so
 * changes must be made in place. A handler that runs every second moves the prices that the other
 * routes read.
 */
import type {
  HotSearch,
  MarketBrand,
  MarketCandleChart,
  MarketCategory,
  MarketHome,
  MarketProductDetail,
  MarketProductQuote,
  MarketProductRecord,
  MarketSearchReply,
  MarketSupplierQuote,
  NamedProduct,
} from '@/api/market'
import type { MarketPage } from '@/api/parameters'
import { findJoinedGroup } from './groups'
import { news, newsRecord } from './news'
import { createRoutes, toMarketPage, refuse, toTrimmedText } from './routes'
import type { UserContext, Call, JsonObject } from './routes'
import { sendMessage } from './sendMessage'
import type { World } from './world'
import {
  groupCandles,
  categoryCandles,
  getPriceChange,
  findProduct,
  priceOf,
  productRecord,
  productsOf,
  recordTrade,
} from './world/market'
import type { Candle, Product } from './world/market'
import { brands, categories, conditions, mostSearchedCodes, seedFavorites } from './world/seed/market'
import { seedOffers } from './world/seed/offers'
import { formatPrice } from './world/supply'
import { formatDay, formatTime } from './world/time'
import { worldState } from './world/worldState'

export const routes = createRoutes()

/** A supplier's offer for a product. The API calls it a quote. */
export interface Offer {
  id: number
  product_code: string
  /** Missing for anonymous suppliers. */
  uid?: number
  name: string
  isMerchant: boolean
  /** Missing if buyers have to ask. */
  price?: number
  /** Condition, such as `new`. */
  status: string
  /** Warranty. */
  years: number
  created_at: number
}

const offers = worldState('offers', seedOffers)
const favorites = worldState('market favorites', seedFavorites)
const customProducts = worldState<JsonObject[]>('custom products', () => [])

/**
 * Callers can use the result without a check, because `refuse` ends the request when the code is
 * unknown.
 */
const findRequestedProduct = ({ world, params }: Pick<Call, 'world' | 'params'>) =>
  findProduct(world, params.code) ?? refuse('产品不存在')

/** Without a limit, returns all rows. */
const createPage = <Row>(rows: Row[], { page, limit = rows.length }: JsonObject): MarketPage<Row> =>
  toMarketPage(rows, { page, limit })

// Prices

routes.public.get<MarketCategory[]>('viz/market/categories', () => categories)

/**
 * An unknown or missing category matches no product and so gives an empty list, not an error.
 */
const inCategory = (world: World, category: unknown) =>
  productsOf(world).filter(product => product.category === category)

routes.public.get<MarketHome>('viz/market/home', ({ world, query }) => {
  // Falls back to the first category if the requested one is missing or unknown, so the products
  // and the trend below belong to the same, existing category.
  const category = categories.find(({ code }) => code === query.category)?.code ?? categories[0]!.code
  return {
    category,
    products: inCategory(world, category).slice(0, 5).map(productRecord),
    news: news.of(world).map(article => newsRecord(world, article)),
    trend: { summary: { change_pct: getPriceChange({ candles: categoryCandles(world, category) }).percent } },
  }
})

routes.public.get<MarketPage<MarketProductRecord>>('viz/market/products', ({ world, query }) =>
  createPage(inCategory(world, query.category ?? query.category_code).map(productRecord), query),
)

function getHeatLabel(product: Product) {
  // Rises and falls count alike. A change of -1.2 percent gives a heat of 1.2, which is 活跃; if the
  // product is also among the most searched, it gets 3.2, which is 火热. A most searched product
  // whose price hasn't moved has exactly 2 and stays 活跃, because the limit itself isn't enough.
  const heat = Math.abs(getPriceChange(product).percent) + (mostSearchedCodes.includes(product.code) ? 2 : 0)
  if (heat > 2) return '火热'
  return heat > 0.5 ? '活跃' : '平稳'
}

routes.public.get<MarketProductDetail>('viz/market/products/:code', call => {
  const product = findRequestedProduct(call)
  return { ...productRecord(product), market_heat_label: getHeatLabel(product) }
})

const MAX_CANDLES = 365

const createChart = (candles: Candle[], bucket = '1d'): MarketCandleChart => {
  // The limit applies to the candles before grouping. A wider bucket therefore gives fewer rows,
  // not a longer history. In each row, the values are told apart by position alone: open, close,
  // low, high.
  const rows = groupCandles(candles.slice(-MAX_CANDLES), bucket)
  return {
    chart: {
      categories: rows.map(({ day }) => formatDay(day)),
      series: [{ data: rows.map(({ open, close, low, high }) => [open, close, low, high]) }],
    },
  }
}

routes.public.get<MarketCandleChart>('viz/market/products/:code/candles', call =>
  createChart(findRequestedProduct(call).candles, call.query.bucket),
)
routes.public.get<MarketCandleChart>('viz/market/categories/:code/candles', ({ world, params, query }) =>
  createChart(categoryCandles(world, params.code!), query.bucket),
)

routes.public.get<{ list: HotSearch[] }>('viz/market/ai-hot-search-rank', ({ world }) => ({
  list: mostSearchedCodes.map(code => {
    // Each code in `mostSearchedCodes` must belong to a product. Otherwise this route fails when
    // it reads the name, and the guesses of the search fail too.
    const product = findProduct(world, code)!
    return { name: product.name, rate: getPriceChange(product).percent }
  }),
}))

/**
 * Drops case and all white space, so that `rtx5090` finds `RTX 5090`.
 */
const normalizeText = (text: string) => text.toLowerCase().replace(/\s/g, '')

routes.public.get<MarketSearchReply>('viz/market/search', ({ world, query }) => {
  const searchText = normalizeText(String(query.q ?? ''))
  // Every text includes the empty text, so a blank search would match everything without the first
  // check. With it, such a search has no results, but the reply still contains the guesses.
  const matches = (text: string) => searchText !== '' && normalizeText(text).includes(searchText)
  const products = productsOf(world).filter(({ name, code }) => matches(name) || matches(code))
  const articles = news.of(world).filter(({ title }) => matches(title))
  return {
    has_result: products.length + articles.length > 0,
    products: products.map(productRecord),
    news: articles.map(article => newsRecord(world, article)),
    guess_products: mostSearchedCodes.slice(0, 3).map(code => productRecord(findProduct(world, code)!)),
    guess_news: news
      .of(world)
      .slice(0, 2)
      .map(article => newsRecord(world, article)),
  }
})

// Favourites

const getFavoriteCodes = ({ world, user }: UserContext) => favorites.of(world).get(user.uid) ?? []

routes.get<MarketPage<MarketProductRecord>>('viz/user/market/products/favorites', call =>
  createPage(
    getFavoriteCodes(call).map(code => productRecord(findProduct(call.world, code)!)),
    call.query,
  ),
)

function setFavorite(call: Call, isFavorite: boolean) {
  const { code } = findRequestedProduct(call)
  // Taking the code out first keeps it unique: marking a favourite again only moves it to the
  // front, and removing a product that isn't a favourite changes nothing. The new array replaces
  // the user's old one, which is left unmodified.
  const otherCodes = getFavoriteCodes(call).filter(other => other !== code)
  favorites.of(call.world).set(call.user.uid, isFavorite ? [code, ...otherCodes] : otherCodes)
}
routes.post('viz/user/market/products/:code/favorite', call => setFavorite(call, true))
routes.delete('viz/user/market/products/:code/favorite', call => setFavorite(call, false))

// Quotes

routes.public.get<{ list: MarketSupplierQuote[] }>('viz/market/products/:code/quotes', call => {
  // Refuses an unknown product, whereas a known one without offers gets an empty list. Below, an
  // anonymous supplier gets the `uuid` 0, and an offer without a price becomes a `private_chat`
  // quote with a null price.
  const { code } = findRequestedProduct(call)
  return {
    list: offers
      .of(call.world)
      .filter(({ product_code }) => product_code === code)
      .map(({ id, uid, name, isMerchant, price }) => ({
        id,
        name,
        uuid: uid ?? 0,
        identity_type: isMerchant ? 'merchant' : 'personal',
        quote_type: price === undefined ? 'private_chat' : 'amount',
        quote_price: price ?? null,
      })),
  }
})

/**
 * Returns an empty text for an unknown code. The check of product entries relies on this to
 * recognize invalid conditions.
 */
const getConditionName = (code: string) => conditions.find(other => other.code === code)?.name ?? ''

/** A user has one quote per product. A new one replaces it. */
routes.post<{ quotes: { id: number }[] }>('viz/user/market/products/:code/quotes', call => {
  const { world, user, body } = call
  const { code } = findRequestedProduct(call)
  const price = Number(body.quote_price)
  const years = Number(body.warranty_years)
  // Written as negated comparisons, because a missing value becomes NaN, for which every
  // comparison is false. `price <= 0` would let it pass.
  if (!(price > 0)) refuse('请输入含税价格')
  if (!(years >= 1 && years <= 6)) refuse('请选择质保年限')
  const storedOffers = offers.of(world)
  // Computed while the user's previous quote is still in the list, so a replacement gets a new id.
  // If the highest id is 7 and belongs to the replaced quote, the new one is 8; computed after the
  // removal, it could be 7 again.
  const id = Math.max(...storedOffers.map(other => other.id)) + 1
  const previousIndex = storedOffers.findIndex(({ uid, product_code }) => uid === user.uid && product_code === code)
  // Has to be read before the previous quote is removed. If the request has no status, the
  // previous one is kept. Without a previous quote, the index is -1, which finds no element and
  // leads to `new`.
  const status = String(body.product_status ?? storedOffers[previousIndex]?.status ?? 'new')
  if (previousIndex >= 0) storedOffers.splice(previousIndex, 1)
  // Goes to the front, so a user's newest quote comes first in the lists, which keep this order.
  storedOffers.unshift({
    id,
    product_code: code,
    uid: user.uid,
    name: user.nickname,
    isMerchant: false,
    price,
    status,
    years,
    created_at: world.now(),
  })
  return { quotes: [{ id }] }
})

/** Removes the offers of a deleted account. */
export function withdrawMarketQuotes(world: World, uid: number) {
  const storedOffers = offers.of(world)
  // The filtered rows are collected before `splice` empties the array, so the same array can be
  // refilled in place. Anonymous offers have no `uid` and stay.
  storedOffers.splice(0, storedOffers.length, ...storedOffers.filter(offer => offer.uid !== uid))
}

routes.get<MarketPage<MarketProductQuote>>('viz/user/market/products/quotes', ({ world, user, query }) => {
  // An empty keyword matches every row. Otherwise it is searched for in the product name and the
  // condition's label, joined by a space, so one keyword can span the end of the name and the
  // start of the label.
  const searchText = String(query.keyword ?? '')
    .toLowerCase()
    .trim()
  const rows = offers
    .of(world)
    .filter(({ uid, price }) => uid === user.uid && price !== undefined)
    .map((offer): MarketProductQuote => {
      const product = findProduct(world, offer.product_code)!
      return {
        id: offer.id,
        category_code: product.category,
        product_code: product.code,
        product_name: product.name,
        quote_price: offer.price!,
        product_status: offer.status,
        product_status_label: getConditionName(offer.status),
        warranty_years: offer.years,
        created_at: formatTime(offer.created_at),
      }
    })
    .filter(({ product_name, product_status_label }) =>
      `${product_name} ${product_status_label}`.toLowerCase().includes(searchText),
    )
  return createPage(rows, query)
})

routes.post('viz/user/market/quotes/:id/share', call => {
  const { world, user, params, body } = call
  // Compares the owner as well as the id, so someone else's quote gets the same reply as one that
  // doesn't exist.
  const offer =
    offers.of(world).find(({ id, uid }) => id === Number(params.id) && uid === user.uid) ?? refuse('报价不存在')
  const { group } = findJoinedGroup(call, body)
  // The offer has a price, because the user's list leaves out others.
  const lines = [
    findProduct(world, offer.product_code)!.name,
    `价格：￥${formatPrice(offer.price!.toFixed(2))}（含税）`,
    `状态：${getConditionName(offer.status)}`,
    `质保：${offer.years}年`,
  ]
  const MARKET_QUOTE = 11
  sendMessage(call, 'group_chat', group, { uid: user.uid, msn: lines.join('\n'), msn_type: MARKET_QUOTE })
})

// Products added by users

routes.public.get<{ list: MarketBrand[] }>('viz/market/product-brands', () => ({ list: brands }))
routes.public.get<{ list: MarketCategory[] }>('viz/market/product-conditions', () => ({ list: conditions }))

/** Only checks the product: the app never reads it back. */
routes.post('viz/user/market/product-entries', ({ body }) => {
  // Brand and category must match in the same row: a brand's id together with another category is
  // refused.
  if (!brands.some(({ id, category_code }) => id === Number(body.brand_id) && category_code === body.category_code))
    refuse('品牌信息异常')
  if (!toTrimmedText(body.product_name)) refuse('请输入产品名称')
  if (!getConditionName(body.product_status)) refuse('产品状态异常')
  // Unlike a quote, an entry may cost 0. A missing price becomes NaN and fails the comparison.
  if (!(Number(body.tax_included_price) >= 0)) refuse('请输入正确价格')
})

/** Adds a product without a price, for use in cards. */
routes.post<NamedProduct>('viz/user/market/products/custom', ({ world, user, body }) => {
  const name = toTrimmedText(body.name) || refuse('请输入产品名称')
  const category = categories.find(({ code }) => code === body.category_code) ?? refuse('请选择产品分类')
  const storedProducts = customProducts.of(world)
  // The search covers the products of all users, so a second user who enters the same name and
  // category gets the existing id, and the product keeps the `uid` of the first.
  const existing = storedProducts.find(product => product.name === name && product.category_code === category.code)
  // Stays unique as long as products are only appended: the first gets 10000 and the code
  // `C10000`, the next 10001.
  const id: number = existing?.id ?? 10_000 + storedProducts.length
  if (!existing) storedProducts.push({ id, name, category_code: category.code, uid: user.uid })
  return { id, name, code: `C${id}`, category_code: category.code, category_name: category.name }
})

/** Simulates price changes: three trades a second. */
routes.everySecond(({ world }) => {
  const products = productsOf(world)
  for (let trade = 0; trade < 3; trade++) {
    const product = products[Math.floor(Math.random() * products.length)]!
    // Uses the opening price of the latest candle. The random part of a change is at most 0.15
    // percent up or down. At 2 percent above the opening price, the pull is 0.02 * 0.005, so 0.01
    // percent downwards: prices still wander, but tend to return.
    const { open } = product.candles.at(-1)!
    // The further a price is from its opening price, the more it is drawn back.
    const change = (Math.random() - 0.5) * 0.003 - (priceOf(product) / open - 1) * 0.005
    recordTrade(product, priceOf(product) * (1 + change))
  }
})
