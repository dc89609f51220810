import { createRoutes } from './routes'

export const routes = createRoutes()

routes.open.get('common/config', ({ world }) => world.config)

/** The app draws its own tab bar. */
routes.open.get('common/navigation', () => ({ status: { status: 1 } }))

/** What the splash screen advertises: nothing for now. */
routes.open.get('common/splash', () => ({
  config: { open_screen_switch: 0, open_screen_space: 24, open_screen_time: 3 },
  list: [],
}))

/** Who brought the person here; the first one counts. */
routes.post('user/spread', ({ world, user, body }) => {
  const referrer = Number(body.spread_spid)
  if (referrer !== user.uid && world.people.has(referrer)) user.referrer ??= referrer
})
