import { createRoutes, refuse } from './routes'
import type { Fields } from './routes'
import type { World } from './world'

export const routes = createRoutes()

routes.open.post('push/report', ({ world, body }) => {
  world.phones.set(String(body.installation_id), { push_token: String(body.push_token), uid: world.phones.get(String(body.installation_id))?.uid })
  return { affected_devices: 1 }
})

const phoneOf = (world: World, { installation_id }: Fields) =>
  world.phones.get(String(installation_id)) ?? refuse('设备未登记', 404, { gateway_code: 'not_found' })

routes.post('user/push/bind', ({ world, user, body }) => {
  phoneOf(world, body).uid = user.uid
  return { affected_devices: 1 }
})

routes.post('user/push/unbind', ({ world, user, body }) => {
  const phone = phoneOf(world, body)
  const isTheirs = phone.uid === user.uid
  if (isTheirs) phone.uid = undefined
  return { affected_devices: Number(isTheirs) }
})
