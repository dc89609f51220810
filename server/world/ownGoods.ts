import type { World } from '.'
import { goodsOf } from './goods'
import type { Product } from './goods'
import { state } from './state'

/** What only a product's merchant knows and sets. */
interface OwnGoods {
  /** Shown first in the shop. */
  is_good: boolean
  /** Sold only in the promoters' gift bag: no list of the mall has it. */
  is_gift_bag: boolean
  /** The higher, the sooner it comes in the shop. */
  sort: number
  /** Of the shop's own classes; 0 for none. */
  mer_cate_id: number
  /** What sending it costs; 0 is free. */
  temp_id: number
  /** In the bin it can still be brought back; once it is gone, only old orders know it. */
  removed?: 'bin' | 'gone'
}

const own = state('own goods', (world) => {
  const seeds: Record<string, Partial<OwnGoods>> = {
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
  return new Map([...goodsOf(world).products.values()].flatMap(({ product_id, store_name }) => {
    const name = Object.keys(seeds).find(beginning => store_name.startsWith(beginning))
    return name ? [[product_id, { ...plain(), ...seeds[name] }]] : []
  }))
})

const plain = (): OwnGoods => ({ is_good: false, is_gift_bag: false, sort: 0, mer_cate_id: 0, temp_id: 0 })

export function ownGoodsOf(world: World, { product_id }: Pick<Product, 'product_id'>) {
  const all = own.of(world)
  if (!all.has(product_id)) all.set(product_id, plain())
  return all.get(product_id)!
}

export const isInGiftBag = (world: World, { product_id }: Product) => own.of(world).get(product_id)?.is_gift_bag === true
