import type { World } from '.'
import { goodsOf } from './goods'
import type { Product } from './goods'
import { worldState } from './worldState'

/** Product fields that only merchants see and edit. */
interface MerchantFields {
  /** Recommended: shown first in the shop. */
  is_good: boolean
  /** Only sold to future promoters. Lists of the mall don't contain it. */
  is_gift_bag: boolean
  /** Highest first. */
  sort: number
  /** Category of the shop itself. 0: none. */
  mer_cate_id: number
  /** Freight template. 0: free. */
  temp_id: number
  /** `bin`: can be restored. `deleted`: only exists in old orders. */
  removed?: 'bin' | 'deleted'
}

const merchantFields = worldState('merchant fields', world => {
  /** By the beginning of the product's name. */
  const seeds: Record<string, Partial<MerchantFields>> = {
    'RTX 4090 24G 涡轮双宽': { is_good: true, sort: 99 },
    'RTX 4090 八卡整机': { is_good: true, sort: 98 },
    'DDR5 64G RECC 4800 服务器内存条': { is_good: true, sort: 97 },
    'EPYC 9654': { is_good: true, sort: 96 },
    'DDR5 RECC 服务器内存条': { is_good: true, sort: 99, mer_cate_id: 3, temp_id: 1 },
    'RTX 4090D 24G': { is_good: true, sort: 90, mer_cate_id: 1 },
    'ConnectX-7 400G 单口网卡 附短挡板': { is_gift_bag: true },
    装机工具礼包: { is_gift_bag: true },
    机械键盘礼包: { is_gift_bag: true },
    'PCIe 3.0 转接线': { removed: 'bin' },
  }
  return new Map(
    [...goodsOf(world).products.values()].flatMap(({ product_id, store_name }) => {
      const name = Object.keys(seeds).find(beginning => store_name.startsWith(beginning))
      return name ? [[product_id, { ...createDefaults(), ...seeds[name] }]] : []
    }),
  )
})

const createDefaults = (): MerchantFields => ({
  is_good: false,
  is_gift_bag: false,
  sort: 0,
  mer_cate_id: 0,
  temp_id: 0,
})

export function merchantFieldsOf(world: World, { product_id }: Pick<Product, 'product_id'>) {
  const fieldsById = merchantFields.of(world)
  if (!fieldsById.has(product_id)) fieldsById.set(product_id, createDefaults())
  return fieldsById.get(product_id)!
}

export const isGiftBag = (world: World, { product_id }: Product) =>
  merchantFields.of(world).get(product_id)?.is_gift_bag === true
