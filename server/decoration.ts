/*
 * Serves the decorated pages of the app, the flash sale and the platform's notices. Stored layouts
 * hold only product ids; `fillLayout` replaces them with full goods records at each request, so
 * prices are current. Layouts are kept per world and start from the seed.
 */
import type { DecorationBlock, DecorationLayout, FlashSale, PlatformNotice } from '@/api/decoration'
import { toGoodsItem } from './goods'
import { createRoutes, refuse } from './routes'
import type { JsonObject } from './routes'
import type { World } from './world'
import { goodsOf, isOnSale, productOf } from './world/goods'
import { isGiftBag } from './world/merchantFields'
import { seedLayouts } from './world/seed/decoration'
import { platformAnnouncements } from './world/seed/documents'
import { worldState } from './world/worldState'

export const routes = createRoutes()

const layouts = worldState('layouts', seedLayouts)

/** Layouts contain product ids. Adds the current prices and other fields. */
function addProductRecords(world: World, block: DecorationBlock) {
  const selectedGoods = (block.goodsList as JsonObject | undefined)?.list as { product_id: number }[] | undefined
  if (!selectedGoods) return block
  // Products that are unknown, off sale or gift bags become an empty array, which `flatMap` drops:
  // ids 3, 4, 5 with 4 off sale give 3, 5.
  const list = selectedGoods.flatMap(({ product_id }) => {
    const product = productOf(world, product_id)
    return product && isOnSale(world, product) && !isGiftBag(world, product) ? toGoodsItem(world, product) : []
  })
  // Returns a copy, because the stored block must keep its bare ids for the next request.
  return { ...block, goodsList: { list } }
}

export const fillLayout = (world: World, layout: DecorationLayout): DecorationLayout => ({
  ...layout,
  value: Object.fromEntries(Object.entries(layout.value).map(([key, block]) => [key, addProductRecords(world, block)])),
})

const getLayout = (world: World, id: number) =>
  fillLayout(world, layouts.of(world).find(other => other.id === id) ?? refuse('页面不存在'))

/**
 * Used when the id is missing, 0 or not a number. Any other unknown id is refused.
 */
const MAIN_LAYOUT_ID = 1

routes.public.get<DecorationLayout>('common/diy', ({ world, query }) =>
  getLayout(world, Number(query.did) || MAIN_LAYOUT_ID),
)
routes.public.get<DecorationLayout>('common/diy/page', ({ world, query }) =>
  getLayout(world, Number(query.id) || MAIN_LAYOUT_ID),
)

routes.public.get<FlashSale>('common/diy/seckill', ({ world, query }) => {
  // Product type 1: a flash sale.
  const saleProducts = [...goodsOf(world).products.values()].filter(
    product =>
      product.product_type === 1 &&
      isOnSale(world, product) &&
      (!query.mer_id || product.mer_id === Number(query.mer_id)),
  )
  const stopTimes = saleProducts.map(({ activity }) => activity!.stop_time)
  // The earliest end among all matching products, even those beyond `limit`. `Math.min()` of
  // nothing would be `Infinity`, hence the 0.
  return {
    stop: stopTimes.length ? Math.min(...stopTimes) : 0,
    list: saleProducts.slice(0, Number(query.limit) || 12).map(product => toGoodsItem(world, product)),
  }
})

routes.public.get<{ list: PlatformNotice[] }>('notification/lst', () => ({
  list: [...platformAnnouncements].map(([id, { title }]) => ({ id: Number(id), title })),
}))
