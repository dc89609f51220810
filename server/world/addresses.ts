import type { World } from '.'
import type { UserAddress } from '@/api/addresses'
import { DEMO_UID } from './seed/people'
import { worldState, worldStateById } from './worldState'

const seedAddresses = (): UserAddress[] => [
  {
    address_id: 5,
    real_name: '何以川',
    phone: '13705713316',
    province: '浙江省',
    city: '杭州市',
    district: '余杭区',
    street: '仓前街道',
    detail: '良睦路 1399 号未来科技城 5 幢 802 室',
    city_id: 330110003,
    is_default: 1,
  },
  {
    address_id: 6,
    real_name: '顾南',
    phone: '13916620478',
    province: '上海市',
    city: '', // has the same name as its province
    district: '嘉定区',
    street: '安亭镇',
    detail: '墨玉南路 888 号 3 号库',
    city_id: 310114102,
    is_default: 0,
  },
  {
    address_id: 7,
    real_name: '沈亦辰',
    phone: '18675519023',
    province: '广东省',
    city: '深圳市',
    district: '南山区',
    street: '粤海街道',
    detail: '科技南十二路 18 号长虹科技大厦 22 层',
    city_id: 440305007,
    is_default: 0,
  },
]

const addresses = worldStateById('addresses', uid => (uid === DEMO_UID ? seedAddresses() : []))

/** The default first, the others as stored: new ones are added at the front. */
export const addressesOf = (world: World, uid: number) =>
  addresses(world, uid).sort((one, other) => other.is_default - one.is_default)

const ids = worldState('address ids', () => ({ last: 7 })) // the last one in `seedAddresses`
export const nextAddressId = (world: World) => ++ids.of(world).last

export const formatAddress = ({ province, city, district, street = '', detail }: UserAddress) =>
  province + city + district + street + detail
