/*
 * Registers devices by installation id and ties each to at most one user. A device has to be
 * reported before it can be bound. Binding replaces an earlier user, while unbinding only clears
 * the caller's own binding.
 */
import { createRoutes, refuse } from './routes'
import type { JsonObject } from './routes'
import type { World } from './world'

export const routes = createRoutes()

routes.public.post('push/report', ({ world, body }) => {
  // A new report replaces the push token but keeps the bound user.
  world.devices.set(String(body.installation_id), {
    push_token: String(body.push_token),
    uid: world.devices.get(String(body.installation_id))?.uid,
  })
  return { affected_devices: 1 }
})

/** `gateway_code` tells the app that it has to report the device again. */
const findDevice = (world: World, { installation_id }: JsonObject) =>
  world.devices.get(String(installation_id)) ?? refuse('设备未登记', 404, { gateway_code: 'not_found' })

routes.post('user/push/bind', ({ world, user, body }) => {
  findDevice(world, body).uid = user.uid
  return { affected_devices: 1 }
})

routes.post('user/push/unbind', ({ world, user, body }) => {
  const device = findDevice(world, body)
  const isBoundToUser = device.uid === user.uid
  if (isBoundToUser) device.uid = undefined
  return { affected_devices: Number(isBoundToUser) }
})
