import type { CommissionEntry, PromotedPerson, PromoterOrder, PromotionSummary, RankEntry } from '@/api/promotion'
import type { GoodsPage } from '@/api/goods'
import type { BrokerageLevel } from '@/api/rewards'
import { goodsPage } from './goods'
import { createRoutes, paged, reply } from './routes'
import type { Fields } from './routes'
import type { World } from './world'
import { goodsOf, isSold, yuan } from './world/goods'
import { serialNumber } from './world/orders'
import { isInGiftBag } from './world/ownGoods'
import { publicRecord } from './world/people'
import { promotionOf } from './world/promotion'
import { promoterLevels } from './world/rewards'
import { documents } from './world/seed/documents'
import { CROWD_FROM } from './world/seed/people'
import { dayText, timeText } from './world/time'
import { FREEZE_DAYS, ledgerOf } from './world/wallet'

export const routes = createRoutes()

/** Filters by date. Both dates are inclusive. */
export const within = ({ start_date, end_date }: Fields) => ({ at }: { at: number }) =>
  (!start_date || dayText(at) >= start_date) && (!end_date || dayText(at) <= end_date)

/** Referrals and commission per week, by user id. */
const promoters: [uid: number, people: number, yuan: number][] = [
  [13, 68, 8640],
  [8, 42, 6215],
  [9, 35, 4320],
  [14, 31, 5980],
  [10, 28, 3876],
  [12, 26, 2660],
  [11, 19, 3105],
  [16, 17, 1982],
  [7, 12, 420],
  [15, 9, 1240],
  [17, 6, 960],
  [18, 4, 615],
  ...Array.from({ length: 8 }, (_, index): [number, number, number] => [CROWD_FROM + index * 7, 3, 400 - index * 30]),
]

/** Monthly figures grow faster for lower ranks, so that the rankings differ. */
const rank = (world: World, column: 1 | 2, period?: string) => promoters
  .map((row, index) => ({ ...publicRecord(world.people.get(row[0])!), amount: period === 'month' ? row[column] * 4 + index * 7 : row[column] }))
  .sort((one, other) => other.amount - one.amount)

routes.get<{ list: RankEntry[] }>('user/spread/top', ({ world, query }) => ({ list: rank(world, 1, query.type).map(({ amount, ...person }) => ({ ...person, count: amount })) }))

routes.get<{ position: number, list: RankEntry[] }>('user/brokerage/top', ({ world, user, query }) => {
  const list = rank(world, 2, query.type).map(({ amount, ...person }) => ({ ...person, count: amount.toFixed(2) }))
  return { position: list.findIndex(({ uid }) => uid === user.uid) + 1, list }
})

routes.get<PromotionSummary>('user/spread/info', ({ world, user }) => {
  const { isPromoter, people, orders } = promotionOf(world, user.uid)
  return {
    is_promoter: isPromoter ? 1 : 0,
    promoter_count: people.length,
    order_count: orders.length,
    position: rank(world, 2).findIndex(({ uid }) => uid === user.uid) + 1,
  }
})

routes.post('user/spread/apply', ({ world, user }) => {
  promotionOf(world, user.uid).isPromoter = true
  return reply('您已成为分销员')
})

routes.get<GoodsPage>('user/spread/bag', ({ world, query }) => {
  return goodsPage(world, [...goodsOf(world).products.values()].filter(product => isInGiftBag(world, product) && isSold(world, product)), query)
})

routes.open.get<{ sys_extension_agree: string }>('agreement/sys_extension_agree', () => ({ sys_extension_agree: documents.get('sys_extension_agree')!.html }))

routes.get<{ list: BrokerageLevel[] }>('user/brokerage/levels', () => ({ list: promoterLevels }))

routes.get<{ list: CommissionEntry[] }>('user/brokerage/lst', ({ world, user, query }) => ({
  list: paged(ledgerOf(world, user.uid, 'commission').filter(within(query)), query).list.map(({ id, title, amount, at, free_at }) =>
    ({ id, title, create_time: timeText(at), pm: amount > 0 ? 1 : 0, number: yuan(Math.abs(amount)), status: free_at ? 0 : 1 })),
}))

routes.get<{ list: PromotedPerson[], count: number }>('user/spread/lst', ({ world, user, query }) => {
  const { people, orders } = promotionOf(world, user.uid)
  const found = people
    .filter(({ level, uid }) => level === Number(query.level ?? 1) && world.people.get(uid)!.nickname.includes(query.keyword ?? ''))
    .map(({ uid, at }) => {
      const own = orders.filter(order => order.uid === uid)
      return { ...publicRecord(world.people.get(uid)!), create_time: timeText(at), order_count: own.length, pay_price: yuan(own.reduce((sum, { pay }) => sum + pay, 0)) }
    })
  return paged(found, query)
})

routes.get<{ list: PromoterOrder[], count: number }>('user/spread/order', ({ world, user, query }) => {
  const words = (query.keyword ?? '').trim().toLowerCase()
  const found = promotionOf(world, user.uid).orders
    .filter(within(query))
    .map(({ order_id, uid, at, name, commission }): PromoterOrder => ({
      order_id,
      order_sn: serialNumber('WX', at, order_id),
      user: publicRecord(world.people.get(uid)!),
      status: at < world.now() - FREEZE_DAYS * 86400 ? 2 : 1,
      brokerage: yuan(commission),
      orderProduct: [{ cart_info: { product: { store_name: name } } }],
      pay_time: timeText(at),
    }))
    .filter(order => [order.user.nickname, order.orderProduct[0]!.cart_info.product.store_name].some(name => name.toLowerCase().includes(words)))
  return paged(found, query)
})

routes.get<{ title: string, pic: string, color: string }[]>('user/spread/poster', () => [
  { title: '一站式AI基础架构选购平台', pic: '/art/poster-build.svg', color: '#FFF1E7' },
  { title: '显卡现货当日发', pic: '/art/poster-gpu.svg', color: '#E6EBF1' },
  { title: '整机现货', pic: '/art/poster-server.svg', color: '#E6EBF1' },
])
