import type { World } from '..'
import type { Offer } from '../../market'
import { priceOf, productsOf } from '../market'
import { getTimeDaysAgo } from '../time'
import { createRandom, roundPrice } from './market'
import { uidByName } from './people'

const shops = ['鼎新智算服务器专营店', '华东算力现货（上海松江仓）科技有限公司', '唐师傅数码', '川行算力']
const sellers = ['陈屿', '林晚舟', '徐朗', '沈亦辰', '陆远山', '叶青禾', '江海平']

/** Users who represent shops without an account of their own. */
const staff: Record<string, number> = { 鼎新智算服务器专营店: 9, '华东算力现货（上海松江仓）科技有限公司': 16 }

/** Offers for the leading product. Without a price, buyers have to ask. Without a name, the seller is anonymous. */
const leadingOffers: [name: string, price?: number][] = [
  ['鼎新智算服务器专营店', 218_600],
  ['陈屿', 218_000],
  ['唐师傅数码', 219_500],
  ['华东算力现货（上海松江仓）科技有限公司'],
  ['林晚舟', 217_800],
  ['', 220_000],
  ['徐朗'],
  ['川行算力', 218_800],
  ['沈亦辰', 221_500],
  ['陆远山', 219_000],
  ['江海平', 222_000],
]

/** Quotes by 何以川. `status` is the condition of the goods, and `years` their warranty. */
const ownQuotes: [code: string, price: number, status: string, years: number, daysAgo: number][] = [
  ['H100S', 217_800, 'new', 3, 0],
  ['4090T', 19_800, 'split_new', 1, 1],
  ['D5R64', 1480, 'new', 3, 1],
  ['CX7400', 11_600, 'new', 3, 3],
]

/** Generated offers are close to the market price. */
export function seedOffers(world: World): Offer[] {
  const now = world.now()
  const offers = productsOf(world).flatMap(product => {
    const random = createRandom(`${product.code} offers`)
    const generatedOffers = [...shops, ...sellers]
      .filter(() => random() < 0.45)
      .map((name): [string, number?] => [name, random() < 0.2 ? undefined : roundPrice(priceOf(product) * (0.99 + random() * 0.025))])
    return (product.code === 'H100S' ? leadingOffers : generatedOffers).map(([name, price], index) => ({
      product_code: product.code,
      name,
      uid: uidByName.get(name) ?? staff[name],
      isMerchant: shops.includes(name),
      price,
      status: 'new',
      years: 3,
      created_at: now - (index + 1) * 3600,
    }))
  })
  const ownOffers = ownQuotes.map(([product_code, price, status, years, days]) => ({
    product_code,
    price,
    status,
    years,
    uid: 7,
    name: '何以川',
    isMerchant: false,
    created_at: getTimeDaysAgo(now, days, 0, 20), // soon after midnight, so that today's quote is already in the past
  }))
  return [...offers, ...ownOffers].map((offer, index) => ({ ...offer, id: index + 1 }))
}
