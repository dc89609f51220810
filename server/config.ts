import type { OpeningAdvertisement, SharedGoods } from '@/api/config'
import type { RemoteConfig } from '@/session/store'
import { toGoodsItem } from './goods'
import { createRoutes, refuse } from './routes'
import { productOf } from './world/goods'
import { setReferrer } from './world/rewards'
import { worldState } from './world/worldState'

export const routes = createRoutes()

const openingAdvertisement = worldState('openings', (): OpeningAdvertisement => ({
  config: { open_screen_switch: 1, open_screen_space: 24, open_screen_time: 3 }, // once in 24 hours, for 3 seconds
  list: [{ pic: '/art/opening-sale.svg', url: '/pages/small_page/index?diyId=2' }],
}))

routes.public.get<RemoteConfig>('common/config', ({ world }) => world.config)

/** The advertisement at the start of the app. */
routes.public.get<OpeningAdvertisement>('common/splash', ({ world }) => openingAdvertisement.of(world))

// A command such as "/@1 7-16 */": user 7 shares product 16. The digit after @ has no meaning here.
routes.public.get<SharedGoods>('common/share/command', ({ world, query }) => {
  const [, uid, product_id] = /^\/@[1-9]\s*(\d+)-(\d+)/.exec(query.command ?? '') ?? refuse('口令已失效')
  const { nickname, avatar } = world.people.get(Number(uid)) ?? refuse('口令已失效')
  return { user: { nickname, avatar }, goods: toGoodsItem(world, productOf(world, product_id) ?? refuse('商品已下架')) }
})

/** Remembers whose referral link the signed-in user has opened. */
routes.post('user/spread', ({ world, user, body }) => setReferrer(world, user, body.spread_spid))
