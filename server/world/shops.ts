import type { World } from '.'
import { DEMO_UID } from './seed/people'
import { seedShops } from './seed/shops'
import { worldState, worldStateById } from './worldState'

/** A shop. Its name and picture are in `world.merchants`. */
export interface Shop {
  mer_id: number
  /** The user who manages it. */
  owner?: number
  /** 1: the platform's own shop. */
  is_trader: 0 | 1
  /** 1: person, 2: company. */
  type_id: 1 | 2
  merchant_category_id: number
  merchant_tags: string[]
  followers: number
  /** 0 to 5. */
  score: number
  /** 0: customer service by chat, 1: by phone. */
  services_type: 0 | 1
  service_phone: string
  mer_info: string
  mer_address: string
  /** Coordinates of the address. */
  place?: [lat: number, long: number]
  created_at: number
  /** Pictures of licences. */
  certificates: string[]
}

const shops = worldState('shops', world => new Map(seedShops(world.now()).map(shop => [shop.mer_id, shop])))

export const newShop = (fields: Pick<Shop, 'mer_id' | 'created_at'> & Partial<Shop>): Shop => ({
  is_trader: 0,
  type_id: 1,
  merchant_category_id: 0,
  merchant_tags: [],
  followers: 0,
  score: 5,
  services_type: 0,
  service_phone: '',
  mer_info: '',
  mer_address: '',
  certificates: [],
  ...fields,
})

export const shopsOf = (world: World) => shops.of(world)

/** The platform's customer service is a merchant without a shop. */
export const shopOf = (world: World, mer_id: number) =>
  shopsOf(world).get(mer_id) ?? newShop({ mer_id, created_at: world.startedAt })

/** Shops that a user follows, newest last. */
export const followedShops = worldStateById('shop follows', uid => new Set(uid === DEMO_UID ? [5, 6, 3] : []))
