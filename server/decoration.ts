import type { DecorationBlock, DecorationLayout, FlashSale, PlatformNotice } from '@/api/decoration'
import { toGoodsItem } from './goods'
import { createRoutes, refuse } from './routes'
import type { Fields } from './routes'
import type { World } from './world'
import { goodsOf, isSold, productOf } from './world/goods'
import { isInGiftBag } from './world/ownGoods'
import { seedLayouts } from './world/seed/decoration'
import { announcements } from './world/seed/documents'
import { state } from './world/state'

export const routes = createRoutes()

const layouts = state('layouts', seedLayouts)

/** Layouts contain product ids. Adds the current prices and other fields. */
function withGoods(world: World, block: DecorationBlock) {
  const chosen = (block.goodsList as Fields | undefined)?.list as { product_id: number }[] | undefined
  if (!chosen) return block
  const list = chosen.flatMap(({ product_id }) => {
    const product = productOf(world, product_id)
    return product && isSold(world, product) && !isInGiftBag(world, product) ? toGoodsItem(world, product) : []
  })
  return { ...block, goodsList: { list } }
}

export const fillLayout = (world: World, layout: DecorationLayout): DecorationLayout =>
  ({ ...layout, value: Object.fromEntries(Object.entries(layout.value).map(([key, block]) => [key, withGoods(world, block)])) })

const show = (world: World, id: number) => fillLayout(world, layouts.of(world).find(other => other.id === id) ?? refuse('页面不存在'))

const MAIN = 1

routes.open.get<DecorationLayout>('common/diy', ({ world, query }) => show(world, Number(query.did) || MAIN))
routes.open.get<DecorationLayout>('common/diy/page', ({ world, query }) => show(world, Number(query.id) || MAIN))

routes.open.get<FlashSale>('common/diy/seckill', ({ world, query }) => {
  const sold = [...goodsOf(world).products.values()].filter(product =>
    product.product_type === 1 && isSold(world, product) && (!query.mer_id || product.mer_id === Number(query.mer_id)))
  return {
    stop: Math.min(...sold.map(({ activity }) => activity!.stop_time)) || 0,
    list: sold.slice(0, Number(query.limit) || 12).map(product => toGoodsItem(world, product)),
  }
})

routes.open.get<{ list: PlatformNotice[] }>('notification/lst', () => ({
  list: [...announcements].map(([id, { title }]) => ({ id: Number(id), title })),
}))
