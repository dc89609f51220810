import type { HotSearch, MarketBrand, MarketCandleChart, MarketCategory, MarketHome, MarketProductDetail, MarketProductQuote, MarketProductRecord, MarketSearchReply, MarketSupplierQuote, NamedProduct } from '@/api/market'
import type { MarketPage } from '@/api/parameters'
import { deliver } from './deliver'
import { enterGroup } from './groups'
import { news, newsRecord } from './news'
import { createRoutes, marketPage, refuse, textOf } from './routes'
import type { UserContext, Call, Fields } from './routes'
import type { World } from './world'
import { bundle, categoryCandles, changeOf, findProduct, priceOf, productRecord, productsOf, trade } from './world/market'
import type { Candle, Product } from './world/market'
import { brands, categories, conditions, searchedMost, seedFavorites } from './world/seed/market'
import { seedOffers } from './world/seed/offers'
import { state } from './world/state'
import { priceText } from './world/supply'
import { dayText, timeText } from './world/time'

export const routes = createRoutes()

/** A supplier's offer for a product. */
export interface Offer {
  id: number
  product_code: string
  /** Missing for anonymous suppliers. */
  uid?: number
  name: string
  merchant: boolean
  /** Missing if buyers have to ask. */
  price?: number
  status: string
  years: number
  created_at: number
}

const offers = state('offers', seedOffers)
const favorites = state('market favorites', seedFavorites)
const entries = state<Fields[]>('market entries', () => [])

const productNamed = ({ world, params }: Pick<Call, 'world' | 'params'>) => findProduct(world, params.code) ?? refuse('产品不存在')

/** Without a limit, returns all rows. */
const pageOf = <Row>(rows: Row[], { page, limit = rows.length }: Fields): MarketPage<Row> => marketPage(rows, { page, limit })

// Prices

routes.open.get<MarketCategory[]>('viz/market/categories', () => categories)

const inCategory = (world: World, category: unknown) => productsOf(world).filter(product => product.category === category)

routes.open.get<MarketHome>('viz/market/home', ({ world, query }) => {
  const category = categories.find(({ code }) => code === query.category)?.code ?? categories[0]!.code
  return {
    category,
    products: inCategory(world, category).slice(0, 5).map(productRecord),
    news: news.of(world).map(article => newsRecord(world, article)),
    trend: { summary: { change_pct: changeOf({ candles: categoryCandles(world, category) }).percent } },
  }
})

routes.open.get<MarketPage<MarketProductRecord>>('viz/market/products', ({ world, query }) =>
  pageOf(inCategory(world, query.category ?? query.category_code).map(productRecord), query))

function heatOf(product: Product) {
  const heat = Math.abs(changeOf(product).percent) + (searchedMost.includes(product.code) ? 2 : 0)
  if (heat > 2) return '火热'
  return heat > 0.5 ? '活跃' : '平稳'
}

routes.open.get<MarketProductDetail>('viz/market/products/:code', (call) => {
  const product = productNamed(call)
  return { ...productRecord(product), market_heat_label: heatOf(product) }
})

const YEAR = 365

const chartOf = (candles: Candle[], bucket = '1d'): MarketCandleChart => {
  const rows = bundle(candles.slice(-YEAR), bucket)
  return { chart: { categories: rows.map(({ day }) => dayText(day)), series: [{ data: rows.map(({ open, close, low, high }) => [open, close, low, high]) }] } }
}

routes.open.get<MarketCandleChart>('viz/market/products/:code/candles', call => chartOf(productNamed(call).candles, call.query.bucket))
routes.open.get<MarketCandleChart>('viz/market/categories/:code/candles', ({ world, params, query }) => chartOf(categoryCandles(world, params.code!), query.bucket))

routes.open.get<{ list: HotSearch[] }>('viz/market/ai-hot-search-rank', ({ world }) => ({
  list: searchedMost.map((code) => {
    const product = findProduct(world, code)!
    return { name: product.name, rate: changeOf(product).percent }
  }),
}))

const isNamed = (text: string, words: string) => text.toLowerCase().replace(/\s/g, '').includes(words)

routes.open.get<MarketSearchReply>('viz/market/search', ({ world, query }) => {
  const words = String(query.q ?? '').toLowerCase().replace(/\s/g, '')
  const products = productsOf(world).filter(({ name, code }) => words && (isNamed(name, words) || isNamed(code, words)))
  const articles = news.of(world).filter(({ title }) => words && isNamed(title, words))
  return {
    has_result: products.length + articles.length > 0,
    products: products.map(productRecord),
    news: articles.map(article => newsRecord(world, article)),
    guess_products: searchedMost.slice(0, 3).map(code => productRecord(findProduct(world, code)!)),
    guess_news: news.of(world).slice(0, 2).map(article => newsRecord(world, article)),
  }
})

// Favourites

const favoriteCodesOf = ({ world, user }: UserContext) => favorites.of(world).get(user.uid) ?? []

routes.get<MarketPage<MarketProductRecord>>('viz/user/market/products/favorites', call =>
  pageOf(favoriteCodesOf(call).map(code => productRecord(findProduct(call.world, code)!)), call.query))

function setFavorite(call: Call, kept: boolean) {
  const { code } = productNamed(call)
  const others = favoriteCodesOf(call).filter(other => other !== code)
  favorites.of(call.world).set(call.user.uid, kept ? [code, ...others] : others)
}
routes.post('viz/user/market/products/:code/favorite', call => setFavorite(call, true))
routes.delete('viz/user/market/products/:code/favorite', call => setFavorite(call, false))

// Quotes

routes.open.get<{ list: MarketSupplierQuote[] }>('viz/market/products/:code/quotes', (call) => {
  const { code } = productNamed(call)
  return {
    list: offers.of(call.world).filter(({ product_code }) => product_code === code).map(({ id, uid, name, merchant, price }) => ({
      id,
      name,
      uid: uid ?? 0,
      identity_type: merchant ? 'merchant' : 'personal',
      quote_type: price === undefined ? 'private_chat' : 'amount',
      quote_price: price ?? null,
    })),
  }
})

const conditionName = (code: string) => conditions.find(other => other.code === code)?.name ?? ''

/** A user has one quote per product. A new one replaces it. */
routes.post<{ quotes: { id: number }[] }>('viz/user/market/products/:code/quotes', (call) => {
  const { world, user, body } = call
  const { code } = productNamed(call)
  const price = Number(body.quote_price)
  const years = Number(body.warranty_years)
  if (!(price > 0)) refuse('请输入含税价格')
  if (!(years >= 1 && years <= 6)) refuse('请选择质保年限')
  const all = offers.of(world)
  const id = Math.max(...all.map(other => other.id)) + 1
  const former = all.findIndex(({ uid, product_code }) => uid === user.uid && product_code === code)
  const status = String(body.product_status ?? all[former]?.status ?? 'new')
  if (former >= 0) all.splice(former, 1)
  all.unshift({ id, product_code: code, uid: user.uid, name: user.nickname, merchant: false, price, status, years, created_at: world.now() })
  return { quotes: [{ id }] }
})

/** Removes the offers of a deleted account. */
export function withdrawOffers(world: World, uid: number) {
  const all = offers.of(world)
  all.splice(0, all.length, ...all.filter(offer => offer.uid !== uid))
}

routes.get<MarketPage<MarketProductQuote>>('viz/user/market/products/quotes', ({ world, user, query }) => {
  const words = String(query.keyword ?? '').toLowerCase().trim()
  const rows = offers.of(world)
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
        product_status_label: conditionName(offer.status),
        warranty_years: offer.years,
        created_at: timeText(offer.created_at),
      }
    })
    .filter(({ product_name, product_status_label }) => `${product_name} ${product_status_label}`.toLowerCase().includes(words))
  return pageOf(rows, query)
})

routes.post('viz/user/market/quotes/:id/share', (call) => {
  const { world, user, params, body } = call
  const offer = offers.of(world).find(({ id, uid }) => id === Number(params.id) && uid === user.uid) ?? refuse('报价不存在')
  const { group } = enterGroup(call, body)
  const lines = [findProduct(world, offer.product_code)!.name, `价格：￥${priceText(offer.price!.toFixed(2))}（含税）`, `状态：${conditionName(offer.status)}`, `质保：${offer.years}年`]
  deliver(call, 'group_chat', group, { uid: user.uid, msn: lines.join('\n'), msn_type: 11 })
})

// Products added by users

routes.open.get<{ list: MarketBrand[] }>('viz/market/product-brands', () => ({ list: brands }))
routes.open.get<{ list: MarketCategory[] }>('viz/market/product-conditions', () => ({ list: conditions }))

routes.post('viz/user/market/product-entries', ({ world, user, body }) => {
  if (!brands.some(({ id, category_code }) => id === Number(body.brand_id) && category_code === body.category_code)) refuse('品牌信息异常')
  if (!textOf(body.product_name)) refuse('请输入产品名称')
  if (!conditionName(body.product_status)) refuse('产品状态异常')
  if (!(Number(body.tax_included_price) >= 0)) refuse('请输入正确价格')
  entries.of(world).push({ ...body, uid: user.uid })
})

/** Adds a product without a price, for use in cards. */
routes.post<NamedProduct>('viz/user/market/products/custom', ({ world, user, body }) => {
  const name = textOf(body.name) || refuse('请输入产品名称')
  const category = categories.find(({ code }) => code === body.category_code) ?? refuse('请选择产品分类')
  const known = entries.of(world)
  const former = known.find(entry => entry.name === name && entry.category_code === category.code)
  const id: number = former?.id ?? 10_000 + known.length
  if (!former) known.push({ id, name, category_code: category.code, uid: user.uid })
  return { id, name, code: `C${id}`, category_code: category.code, category_name: category.name }
})

/** Simulates price changes. */
routes.everySecond(({ world }) => {
  const products = productsOf(world)
  for (let time = 0; time < 3; time++) {
    const product = products[Math.floor(Math.random() * products.length)]!
    const { open } = product.candles.at(-1)!
    // The further a price is from its opening price, the more it is drawn back.
    const way = (Math.random() - 0.5) * 0.003 - (priceOf(product) / open - 1) * 0.005
    trade(product, priceOf(product) * (1 + way))
  }
})
