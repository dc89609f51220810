/*
 * Serves the promoter pages: rankings, summary, application, gift bags, commission entries,
 * referred users and their orders. The rankings come from the fixed `promoters` table, whose ids
 * must exist in `world.people`, while the personal figures come from `promotionOf` and `ledgerOf`.
 * Amounts from those two are in cents and are formatted on output, whereas the table holds whole
 * yuan. Lists are filtered first and paged last, so that a page is cut from the matching entries
 * only.
 */
import type { GoodsPage } from '@/api/goods'
import type { CommissionEntry, ReferredUser, PromoterOrder, PromotionSummary, RankEntry } from '@/api/promotion'
import type { BrokerageLevel } from '@/api/rewards'
import { goodsPage } from './goods'
import { createRoutes, paged, reply } from './routes'
import type { JsonObject } from './routes'
import type { World } from './world'
import { goodsOf, isOnSale, formatYuanWithCents } from './world/goods'
import { isGiftBag } from './world/merchantFields'
import { createOrderNumber } from './world/orders'
import { publicRecord } from './world/people'
import { promotionOf } from './world/promotion'
import { promoterLevels } from './world/rewards'
import { documents } from './world/seed/documents'
import { FIRST_GENERATED_UID } from './world/seed/people'
import { formatDay, formatTime } from './world/time'
import { FREEZE_DAYS, ledgerOf } from './world/wallet'

export const routes = createRoutes()

/** Both dates are optional and inclusive. */
export const isInDateRange = ({ start_date, end_date }: JsonObject, seconds: number) =>
  (!start_date || formatDay(seconds) >= start_date) && (!end_date || formatDay(seconds) <= end_date)

/** User id, and per week the number of referrals and the commission in yuan. */
const promoters = (
  [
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
    ...Array.from({ length: 8 }, (_, index) => [FIRST_GENERATED_UID + index * 7, 3, 400 - index * 30] as const),
  ] as const
).map(([uid, referrals, yuan]) => ({ uid, referrals, yuan }))

/**
 * Ranks by the week unless `period` is "month". Monthly numbers grow faster for lower ranks, so that the rankings
 * differ.
 */
const getRanking = (world: World, criterion: 'referrals' | 'yuan', period?: string) =>
  promoters
    .map((promoter, index) => ({
      ...publicRecord(world.people.get(promoter.uid)!),
      amount: period === 'month' ? promoter[criterion] * 4 + index * 7 : promoter[criterion],
    }))
    .sort((one, other) => other.amount - one.amount)

// A month can change the order: the last row of the table has 3 referrals in the week, but 3 * 4 +
// 19 * 7 = 145 in the month, level with the fourth row's 31 * 4 + 3 * 7 = 145. The sort is stable,
// so on a tie the row that comes first in the table stays ahead.
routes.get<{ list: RankEntry[] }>('user/spread/top', ({ world, query }) => ({
  list: getRanking(world, 'referrals', query.type).map(({ amount, ...person }) => ({ ...person, count: amount })),
}))

routes.get<{ position: number; list: RankEntry[] }>('user/brokerage/top', ({ world, user, query }) => {
  // These amounts are yuan already, so they get two decimals directly (6215 becomes "6215.00").
  // `formatYuanWithCents` would take them for cents.
  const list = getRanking(world, 'yuan', query.type).map(({ amount, ...person }) => ({
    ...person,
    count: amount.toFixed(2),
  }))
  // A user who isn't in the ranking has index -1 and so gets position 0.
  return { position: list.findIndex(({ uid }) => uid === user.uid) + 1, list }
})

routes.get<PromotionSummary>('user/spread/info', ({ world, user }) => {
  const { isPromoter, people, orders } = promotionOf(world, user.uid)
  // `promoter_count` includes referred users of every level, unlike the list of `user/spread/lst`,
  // which shows one level at a time. The position is that of the weekly commission ranking, with 0
  // for a user outside it.
  return {
    is_promoter: isPromoter ? 1 : 0,
    promoter_count: people.length,
    order_count: orders.length,
    position: getRanking(world, 'yuan').findIndex(({ uid }) => uid === user.uid) + 1,
  }
})

routes.post('user/spread/apply', ({ world, user }) => {
  // Relies on `promotionOf` handing out the stored object: on a copy, the flag would be lost after
  // this request. Applying again changes nothing.
  promotionOf(world, user.uid).isPromoter = true
  return reply('您已成为分销员')
})

routes.get<GoodsPage>('user/spread/bag', ({ world, query }) => {
  return goodsPage(
    world,
    [...goodsOf(world).products.values()].filter(product => isGiftBag(world, product) && isOnSale(world, product)),
    query,
  )
})

// The document must exist under this key, since a missing one would throw here instead of giving
// an empty text.
routes.public.get<{ sys_extension_agree: string }>('agreement/sys_extension_agree', () => ({
  sys_extension_agree: documents.get('sys_extension_agree')!.html,
}))

routes.get<{ list: BrokerageLevel[] }>('user/brokerage/levels', () => ({ list: promoterLevels }))

/**
 * `pm` 1: income, 0: expense. `status` 0: the commission is still frozen. `ledgerOf` removes `free_at` as soon as it
 * isn't.
 */
routes.get<{ list: CommissionEntry[] }>('user/brokerage/lst', ({ world, user, query }) => ({
  list: paged(
    ledgerOf(world, user.uid, 'commission').filter(({ created_at }) => isInDateRange(query, created_at)),
    query,
  ).list.map(({ id, title, amount, created_at, free_at }) => ({
    id,
    title,
    create_time: formatTime(created_at),
    pm: amount > 0 ? 1 : 0,
    number: formatYuanWithCents(Math.abs(amount)),
    status: free_at ? 0 : 1,
  })),
}))

/** `level` 1: referred by the user, 2: referred by those users. */
routes.get<{ list: ReferredUser[]; count: number }>('user/spread/lst', ({ world, user, query }) => {
  const { people, orders } = promotionOf(world, user.uid)
  // Without a level, the directly referred users are listed. A missing keyword becomes an empty
  // string, which every nickname contains. Unlike the order search below, this one is
  // case-sensitive.
  const referredUsers = people
    .filter(
      ({ level, uid }) =>
        level === Number(query.level ?? 1) && world.people.get(uid)!.nickname.includes(query.keyword ?? ''),
    )
    .map(({ uid, joined_at }) => {
      // Someone without orders stays in the list, with a count of 0 and a sum that starts and ends
      // at 0 cents.
      const userOrders = orders.filter(order => order.uid === uid)
      return {
        ...publicRecord(world.people.get(uid)!),
        create_time: formatTime(joined_at),
        order_count: userOrders.length,
        pay_price: formatYuanWithCents(userOrders.reduce((sum, { pay }) => sum + pay, 0)),
      }
    })
  return paged(referredUsers, query)
})

routes.get<{ list: PromoterOrder[]; count: number }>('user/spread/order', ({ world, user, query }) => {
  const searchText = (query.keyword ?? '').trim().toLowerCase()
  // The date filter needs the raw `created_at`, so it runs before the mapping. The text search
  // runs after it, because the buyer's nickname is only looked up there. With a freeze of 15 days,
  // an order created 16 days ago has status 2, and one exactly 15 days old still has 1. An empty
  // search text matches every order.
  const orders = promotionOf(world, user.uid)
    .orders.filter(({ created_at }) => isInDateRange(query, created_at))
    .map(({ order_id, uid, created_at, name, commission }): PromoterOrder => ({
      order_id,
      order_sn: createOrderNumber('WX', created_at, order_id),
      user: publicRecord(world.people.get(uid)!),
      status: created_at < world.now() - FREEZE_DAYS * 86400 ? 2 : 1, // 2: the commission is paid out
      brokerage: formatYuanWithCents(commission),
      orderProduct: [{ cart_info: { product: { store_name: name } } }],
      pay_time: formatTime(created_at),
    }))
    .filter(order =>
      [order.user.nickname, order.orderProduct[0]!.cart_info.product.store_name].some(name =>
        name.toLowerCase().includes(searchText),
      ),
    )
  return paged(orders, query)
})

routes.get<{ title: string; pic: string; color: string }[]>('user/spread/poster', () => [
  { title: '一站式AI基础架构选购平台', pic: '/art/poster-build.svg', color: '#FFF1E7' },
  { title: '显卡现货当日发', pic: '/art/poster-gpu.svg', color: '#E6EBF1' },
  { title: '整机现货', pic: '/art/poster-server.svg', color: '#E6EBF1' },
])
