/*
 * Defines the market's categories, conditions and brands, and generates price histories for its
 * products. Each product row gives only today's figures; from them come daily candles reaching
 * back in time and a series of prices within today. Both are anchored to the row, so the last
 * candle closes at the same price that ends today's series. The random numbers depend only on the
 * product code, which keeps the charts the same between runs, apart from the dates. Adding or
 * reordering calls of `random` changes the generated history.
 */
import type { Candle, Product } from '../market'
import { getMidnight } from '../time'

/**
 * The codes are also the keys of `brandNames` and `productSeeds`, so a new category has to be
 * added there too.
 */
export const categories = [
  { code: 'gpu', name: 'GPU' },
  { code: 'memory', name: '内存' },
  { code: 'disk', name: '硬盘' },
  { code: 'cpu', name: 'CPU' },
  { code: 'nic', name: '网卡' },
]

export const conditions = [
  { code: 'new', name: '全新' },
  { code: 'split_new', name: '拆机新' },
]

const brandNames: Record<string, string[]> = {
  gpu: ['公版', '星核', '图澜', '玄甲', '海岚'],
  memory: ['澄川', '海岚', '砚存'],
  disk: ['澄川', '固岳', '砚存'],
  cpu: ['原厂'],
  nic: ['原厂', '光桥'],
}
/**
 * Ids run on across categories, so a name listed under two of them is two brands: 海岚 has id 5 for
 * `gpu` and 7 for `memory`. Adding a `gpu` brand shifts the ids of all later categories.
 */
export const brands = Object.entries(brandNames)
  .flatMap(([category_code, names]) => names.map(name => ({ category_code, name })))
  .map((brand, index) => ({ id: index + 1, ...brand }))

/** In yuan: today's price, its change since yesterday, and today's highest and lowest price. */
type ProductSeed = [code: string, name: string, price: number, change: number, high: number, low: number]

/** Current prices, leading products first. Earlier prices are generated. */
const productSeeds: Record<string, ProductSeed[]> = {
  gpu: [
    ['H100S', 'H100 80G SXM5', 218_600, 1305, 219_800, 216_900],
    ['A100P', 'A100 80G PCIe', 92_429, -9550, 102_300, 91_800],
    ['4090T', 'RTX 4090 24G', 19_850, 305, 19_990, 19_480],
    ['L40S', 'L40S 48G', 58_200, 0, 58_600, 57_900],
    ['5090', 'RTX 5090 32G', 27_300, 420, 27_500, 26_700],
    ['H100P', 'H100 80G PCIe', 196_000, -1200, 197_800, 195_500],
    ['H200S', 'H200 141G SXM', 268_000, 3600, 269_500, 264_000],
    ['A100P40', 'A100 40G PCIe 拆机', 46_800, 0, 47_000, 46_500],
    ['4090D', 'RTX 4090D 24G', 16_700, -120, 16_880, 16_600],
    ['L20', 'L20 48G', 29_600, 180, 29_800, 29_300],
    ['6000ADA', 'RTX 6000 Ada 48G', 52_400, -650, 53_200, 52_100],
    ['409048', 'RTX 4090 48G 涡轮双宽改版', 24_600, 260, 24_800, 24_200],
    ['SVR4090', '八卡 RTX 4090 整机 4U', 236_000, 2400, 238_000, 233_000],
    ['H800', 'H800 80G SXM5', 201_500, 900, 202_000, 200_100],
    ['H20', 'H20 96G', 98_600, -300, 99_200, 98_300],
    ['A800', 'A800 80G PCIe', 87_300, -460, 88_000, 87_000],
    ['L4', 'L4 24G', 16_900, 60, 17_000, 16_780],
    ['A10', 'A10 24G', 13_400, 0, 13_500, 13_300],
    ['T4', 'T4 16G', 4380, -20, 4420, 4360],
    ['5080', 'RTX 5080 16G', 9260, 80, 9300, 9150],
    ['4080S', 'RTX 4080 SUPER 16G', 8120, -45, 8190, 8090],
    ['3090', 'RTX 3090 24G 拆机', 6150, 50, 6180, 6080],
    ['6000PRO', 'RTX PRO 6000 96G', 76_800, 1150, 77_200, 75_400],
  ],
  memory: [
    ['D5R64', 'DDR5 64G RECC 4800', 1480, -18, 1505, 1472],
    ['D5R96', 'DDR5 96G RECC 5600', 2560, -12, 2580, 2545],
    ['D5R32', 'DDR5 32G RECC 4800', 748, -6, 756, 745],
    ['D4R64', 'DDR4 64G RECC 3200', 862.5, 4.5, 866, 857],
    ['D4R32', 'DDR4 32G RECC 3200', 412.5, 0, 415, 410.5],
    ['D4R16', 'DDR4 16G RECC 2666', 128.5, -1.5, 130.5, 128],
  ],
  disk: [
    ['U2768', 'U.2 7.68T 企业级固态', 4860, 35, 4880, 4810],
    ['U2384', 'U.2 3.84T 企业级固态', 2580, 20, 2590, 2555],
    ['HDD18', '18T 企业级机械盘', 2260, -15, 2280, 2255],
    ['HDD16', '16T 企业级机械盘', 1930, 0, 1940, 1920],
    ['M2192', 'M.2 1.92T 企业级固态', 1360, 12, 1365, 1344],
  ],
  cpu: [
    ['E9654', 'EPYC 9654', 23_800, -120, 23_980, 23_700],
    ['E9554', 'EPYC 9554', 16_200, -50, 16_280, 16_150],
    ['X8480', 'Xeon 8480+', 14_600, 90, 14_680, 14_480],
    ['X6430', 'Xeon 6430', 6980, 0, 7020, 6950],
  ],
  nic: [
    ['CX7400', 'ConnectX-7 400G 单口网卡', 11_600, 92, 11_650, 11_480],
    ['CX7200', 'ConnectX-7 200G 双口网卡', 9880, 30, 9900, 9820],
    ['CX6100', 'ConnectX-6 100G 双口网卡', 3950, -20, 3980, 3940],
    ['OPT400', '400G OSFP 光模块', 4680, 65, 4700, 4600],
  ],
}

/** Pseudorandom numbers from 0 to 1, always the same for the same word. */
export function createRandom(word: string) {
  // Hashes the word into a 32-bit starting state. `Math.imul` keeps the product within 32 bits,
  // where a normal multiplication would lose low digits. The state belongs to the returned
  // function, so two generators don't disturb each other.
  let seed = [...word].reduce((sum, letter) => Math.imul(sum ^ letter.codePointAt(0)!, 16_777_619), 2_166_136_261)
  return () => {
    seed = Math.imul(seed ^ (seed >>> 15), seed | 1)
    seed ^= seed + Math.imul(seed ^ (seed >>> 7), seed | 61)
    // `>>> 0` makes the signed 32-bit value unsigned. Without it about half of the results would
    // be negative. Dividing by 2 ** 32 keeps them below 1.
    return ((seed ^ (seed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** Prices below 1000 are rounded to half yuan. */
export const roundPrice = (price: number) => (price < 1000 ? Math.round(price * 2) / 2 : Math.round(price))

/** Number of daily candles. */
const DAYS = 400
/** Number of today's prices, for the small charts. */
export const PRICES_PER_DAY = 16

/** Generates daily candles backwards from today's. Prices have moved in today's direction for three days. */
function generateCandles([code, , price, change, high, low]: ProductSeed, now: number) {
  const random = createRandom(code)
  // Between -0.04% and 0.16% a day, so most products rise slowly over the whole period.
  const trend = (random() - 0.2) * 0.002
  // Shifts the sine wave below, so that products don't all swing at the same time.
  const wave = random() * 6
  // Today's candle comes straight from the row. It opens at yesterday's close: 218600 - 1305 =
  // 217295 for H100S.
  const candles: Candle[] = [{ day: getMidnight(now), open: price - change, close: price, high, low }]
  for (let ago = 1; ago < DAYS; ago++) {
    // The first candle is the earliest one so far. Its open becomes the close of the day before,
    // so there are no gaps between days.
    const close = candles[0]!.open
    // Adds a slow swing of up to 0.4%, repeating after about 107 days, and daily noise of up to
    // 1.1% either way.
    let growthRate = trend + Math.sin(ago / 17 + wave) * 0.004 + (random() - 0.5) * 0.022
    // Covers yesterday and the day before, which together with today makes three days. The rate
    // takes the sign of today's change and is at least 0.1% before rounding. Products without a
    // change keep their random rate.
    if (ago < 3 && change) growthRate = Math.sign(change) * (Math.abs(growthRate) / 2 + 0.001)
    // Works backwards, hence the division: a close of 217295 after growth of 0.5% means an open of
    // 216214.
    const open = roundPrice(close / (1 + growthRate))
    // Adding at the front keeps the oldest candle first. High and low start from the larger and
    // smaller of open and close, so they always enclose both.
    candles.unshift({
      day: getMidnight(now, ago),
      open,
      close,
      high: roundPrice(Math.max(open, close) * (1 + random() * 0.007)),
      low: roundPrice(Math.min(open, close) * (1 - random() * 0.007)),
    })
  }
  return candles
}

/** Today's prices. They include today's highest and lowest price. */
function generateTodaysPrices([code, , price, change, high, low]: ProductSeed) {
  // A separate word gives a separate sequence, so changes to the candle generator don't alter
  // today's prices.
  const random = createRandom(`${code} today`)
  const firstPrice = price - change
  const prices = Array.from({ length: PRICES_PER_DAY }, (_, step) => {
    // A straight line from yesterday's close to the current price, with noise of up to a quarter
    // of the day's range. Dividing by one less than the number of prices lets the last step cover
    // the whole change.
    const rawPrice = firstPrice + (change * step) / (PRICES_PER_DAY - 1) + (random() - 0.5) * (high - low) * 0.5
    return roundPrice(Math.min(high, Math.max(low, rawPrice)))
  })
  // The early index is 2 to 6 and the late one 9 to 13. They can't meet each other or the first
  // and last positions, so none of the four values set below overwrites another.
  const [earlyIndex, lateIndex] = [2 + Math.floor(random() * 5), 9 + Math.floor(random() * 5)]
  // A falling price reaches its high first, a rising one its low.
  const [lowIndex, highIndex] = change < 0 ? [lateIndex, earlyIndex] : [earlyIndex, lateIndex]
  // Replaces four prices with exact ones, since noise and clamping rarely hit them. A100P starts
  // at 101979, reaches 102300 early and 91800 late, and ends at 92429.
  return Object.assign(prices, { 0: firstPrice, [lowIndex]: low, [highIndex]: high, [PRICES_PER_DAY - 1]: price })
}

export const seedProducts = (now: number): Product[] =>
  Object.entries(productSeeds)
    .flatMap(([category, rows]) =>
      rows.map((seed, index) => {
        const categoryBrands = brands.filter(({ category_code }) => category_code === category)
        // Brands are dealt out in turn: the sixth `gpu` product gets the first of the five brands
        // again. A category without brands would fail here. Product ids are assigned after the
        // categories are joined, so `memory` starts at 24.
        return {
          code: seed[0],
          name: seed[1],
          category,
          brand: categoryBrands[index % categoryBrands.length]!.name,
          candles: generateCandles(seed, now),
          prices: generateTodaysPrices(seed),
        }
      }),
    )
    .map((product, index) => ({ id: index + 1, ...product }))

/** The five most searched products. */
export const mostSearchedCodes = ['H100S', '4090T', 'D5R64', 'CX7400', 'E9654']

/** Codes of favourite products by user id. */
export const seedFavorites = () => new Map([[7, ['H100S', '4090T', 'L20']]]) // 7: 何以川
