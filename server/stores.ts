import { createRoutes, refuse, reply } from './routes'
import { followedShops } from './world/shops'

export const routes = createRoutes()

/** The chat with a merchant's service shows whose it is. */
routes.open.get('store/detail/:id', ({ world, params }) => {
  const { mer_id, mer_name, mer_avatar } = world.merchants.get(Number(params.id)) ?? refuse('店铺不存在')
  return { mer_id, mer_name, mer_avatar, service_phone: '4008206868' }
})

routes.post('store/follow/:id', ({ world, user, params }) => {
  const { mer_id } = world.merchants.get(Number(params.id)) ?? refuse('店铺不存在')
  followedShops(world, user.uid).add(mer_id)
  return reply('关注成功')
})

routes.post('store/unfollow/:id', ({ world, user, params }) => {
  followedShops(world, user.uid).delete(Number(params.id))
  return reply('已取消关注')
})

/** Nobody has asked to sell here yet. */
routes.get('store/application/lst', () => ({ list: [] }))
