import type { World } from '.'
import type { MarketProductRecord } from '@/api/market'
import { categories, PRICES_PER_DAY, roundPrice, seedProducts } from './seed/market'
import { toChinaTime, getMidnight } from './time'
import { worldState } from './worldState'

export interface Candle {
  /** Midnight, in seconds. */
  day: number
  open: number
  close: number
  high: number
  low: number
}

export interface Product {
  id: number
  code: string
  name: string
  category: string
  brand: string
  /** One per day, oldest first. */
  candles: Candle[]
  /** Today's prices, oldest first. */
  prices: number[]
}

const market = worldState('market', world => seedProducts(world.now()))

/** All products. Starts a new candle after midnight. */
export function productsOf(world: World) {
  const products = market.of(world)
  const today = getMidnight(world.now())
  for (const { candles, prices } of products) {
    while (candles.at(-1)!.day < today) {
      const { day, close } = candles.at(-1)!
      const nextDay = day + 86400
      candles.push({ day: nextDay, open: close, close, high: close, low: close })
      prices.splice(0, prices.length, close)
    }
  }
  return products
}

export const findProduct = (world: World, code: unknown) =>
  productsOf(world).find(product => product.code === String(code))

export const priceOf = ({ candles }: Product) => candles.at(-1)!.close

/** Change since yesterday's close, as amount and percentage. */
export function getPriceChange({ candles }: Pick<Product, 'candles'>) {
  const [yesterday, today] = [candles.at(-2)!.close, candles.at(-1)!.close]
  return { amount: today - yesterday, percent: Math.round(((today - yesterday) / yesterday) * 10_000) / 100 }
}

/** Simulates a trade at this price. */
export function recordTrade({ candles, prices }: Product, price: number) {
  const tradePrice = roundPrice(price)
  const today = candles.at(-1)!
  Object.assign(today, {
    close: tradePrice,
    high: Math.max(today.high, tradePrice),
    low: Math.min(today.low, tradePrice),
  })
  prices.push(tradePrice)
  if (prices.length > PRICES_PER_DAY) prices.shift()
}

/**
 * The average of the category's products. As they don't reach their highs and lows at the same time, the high and low
 * are estimates: a third as far beyond open and close as those of the products.
 */
export function categoryCandles(world: World, category: string): Candle[] {
  const categoryProducts = productsOf(world).filter(product => product.category === category)
  return (categoryProducts[0]?.candles ?? []).map(({ day }, index) => {
    const getAverage = (field: 'open' | 'close' | 'high' | 'low') =>
      categoryProducts.reduce((sum, { candles }) => sum + candles[index]![field], 0) / categoryProducts.length
    const [open, close] = [getAverage('open'), getAverage('close')]
    const [bodyTop, bodyBottom] = [Math.max(open, close), Math.min(open, close)]
    return {
      day,
      open: roundPrice(open),
      close: roundPrice(close),
      high: roundPrice(bodyTop + (getAverage('high') - bodyTop) / 3),
      low: roundPrice(bodyBottom - (bodyBottom - getAverage('low')) / 3),
    }
  })
}

/** Combines the days of a week or month into one candle, with the date of the first day. */
export function groupCandles(candles: Candle[], bucket: string) {
  if (bucket === '1d') return candles
  const groups: Candle[] = []
  for (const candle of candles) {
    const date = toChinaTime(candle.day)
    const startsGroup = bucket === '1w' ? date.getUTCDay() === 1 : date.getUTCDate() === 1
    const currentGroup = groups.at(-1)
    if (!currentGroup || startsGroup) groups.push({ ...candle })
    else
      Object.assign(currentGroup, {
        close: candle.close,
        high: Math.max(currentGroup.high, candle.high),
        low: Math.min(currentGroup.low, candle.low),
      })
  }
  return groups
}

export function productRecord(product: Product): MarketProductRecord {
  const { id, code, name, brand, category, candles, prices } = product
  const { amount, percent } = getPriceChange(product)
  return {
    id,
    code,
    name,
    brand,
    category_code: category,
    category_name: categories.find(other => other.code === category)!.name,
    latest_price: priceOf(product),
    change_24h: amount,
    change_pct_24h: percent,
    high_24h: candles.at(-1)!.high,
    low_24h: candles.at(-1)!.low,
    prices_24h: [...prices],
  }
}
