import type { OpeningAdvertisement } from '@/api/config'
import { createRoutes } from './routes'
import { state } from './world/state'

export const routes = createRoutes()

export const openings = state('openings', (): OpeningAdvertisement => ({
  config: { open_screen_switch: 1, open_screen_space: 24, open_screen_time: 3 },
  list: [{ pic: '/art/opening-sale.svg', url: '/pages/small_page/index?diyId=2' }],
}))

routes.open.get('common/config', ({ world }) => world.config)

/** What the app opens with, once a day. */
routes.open.get<OpeningAdvertisement>('common/splash', ({ world }) => openings.of(world))

/** Who brought the person here; the first one counts. */
routes.post('user/spread', ({ world, user, body }) => {
  const referrer = Number(body.spread_spid)
  if (referrer !== user.uid && world.people.has(referrer)) user.referrer ??= referrer
})
