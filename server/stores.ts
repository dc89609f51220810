import { createRoutes, refuse } from './routes'

export const routes = createRoutes()

/** The chat with a merchant's service shows whose it is. */
routes.open.get('store/detail/:id', ({ world, params }) => {
  const { mer_id, mer_name, mer_avatar } = world.merchants.get(Number(params.id)) ?? refuse('店铺不存在')
  return { mer_id, mer_name, mer_avatar, service_phone: '4008206868' }
})
