/*
 * Answers requests about a user's saved addresses and lists regions, which visitors can request
 * too. Each address handler takes the signed-in user's own rows from `addressesOf` and changes
 * that array or its objects in place, with no separate step for storing. Checks come before
 * changes, so a refused request leaves the rows as they were.
 */
import type { Region, UserAddress } from '@/api/addresses'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import { addressesOf, nextAddressId } from './world/addresses'
import { isPhone } from './world/people'
import { getRegionsIn } from './world/regions'

export const routes = createRoutes()

/**
 * Ids from the path are strings, hence `Number`. The search covers just the rows passed in, so an
 * id from another user's list is refused like an unknown one.
 */
const findAddress = (addresses: UserAddress[], id: unknown) =>
  addresses.find(({ address_id }) => address_id === Number(id)) ?? refuse('地址不存在')

/** Makes an address or an invoice title the default, or no longer the default. At most one row is the default. */
export function setDefault<Row extends { is_default: 0 | 1 }>(rows: Row[], target: Row, isDefault: boolean) {
  // Clearing all rows first leaves the target as the only default. If `isDefault` is false, the
  // other rows stay as they are, and there may be no default afterwards.
  if (isDefault) for (const row of rows) row.is_default = 0
  target.is_default = isDefault ? 1 : 0
}

routes.get<{ list: UserAddress[] }>('user/address/lst', ({ world, user, query }) => ({
  list: paged(addressesOf(world, user.uid), query).list,
}))
routes.get<UserAddress>('user/address/detail/:id', ({ world, user, params }) =>
  findAddress(addressesOf(world, user.uid), params.id),
)

routes.post<{ address_id: number }>('user/address/save', ({ world, user, body }) => {
  const addresses = addressesOf(world, user.uid)
  const readText = (name: string) => toTrimmedText(body[name])
  if (!readText('real_name')) refuse('请填写姓名')
  if (!isPhone(readText('phone'))) refuse('请输入正确的手机号码')
  if (!readText('province') || !readText('detail')) refuse('请把地址填写完整')
  // Takes only these names from the body, so a request can't overwrite `address_id` this way. A
  // missing, zero or non-numeric `city_id` becomes an empty string, because 0 and NaN are falsy.
  const fields = {
    real_name: readText('real_name'),
    phone: readText('phone'),
    province: readText('province'),
    city: readText('city'),
    district: readText('district'),
    street: readText('street'),
    detail: readText('detail'),
    city_id: Number(body.city_id) || '',
  }
  // A missing or zero id means a new address. An unknown id is refused instead of creating a row.
  const existing = body.address_id ? findAddress(addresses, body.address_id) : undefined
  const address: UserAddress = Object.assign(
    existing ?? { address_id: nextAddressId(world), is_default: 0 as const },
    fields,
  )
  // An edited address keeps its position, and a new one goes to the top.
  if (!existing) addresses.unshift(address)
  setDefault(addresses, address, Number(body.is_default) === 1)
  return reply('保存成功', { address_id: address.address_id })
})

routes.post('user/address/set_default/:id', ({ world, user, params, body }) => {
  const addresses = addressesOf(world, user.uid)
  setDefault(addresses, findAddress(addresses, params.id), Number(body.is_default) === 1)
  return reply('设置成功')
})

routes.post('user/address/delete/:id', ({ world, user, params }) => {
  const addresses = addressesOf(world, user.uid)
  const index = addresses.findIndex(({ address_id }) => address_id === Number(params.id))
  // An unknown id gives -1, and `splice(-1, 1)` would remove the last address. The reply is the
  // same either way, so deleting twice does no harm.
  if (index >= 0) addresses.splice(index, 1)
  return reply('删除成功')
})

routes.public.get<Region[]>('v3/system/city/lst/:id', ({ params }) => getRegionsIn(params.id!))
