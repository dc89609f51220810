import type { MallCategory, MixedFeedItem, MixedFeedPage } from '@/api/feed'
import type { GoodsPage } from '@/api/goods'
import { toGoodsItem } from './goods'
import { createRoutes, paged, refuse } from './routes'
import type { World } from './world'
import { categoryIdsOf } from './world/coupons'
import { goodsOf, isSold, shopPrice } from './world/goods'
import type { Product } from './world/goods'
import { seedFeed } from './world/seed/feed'
import { state } from './world/state'

export const routes = createRoutes()

/** These come first, the rest as the mall has it. */
const recommended = [1, 16, 38, 46, 61, 53, 5, 18, 26, 9]

const soldIn = (world: World) => [...goodsOf(world).products.values()].filter(product => product.product_type === 0 && isSold(world, product))

function recommendedIn(world: World) {
  const rank = ({ product_id }: Product) => (recommended.indexOf(product_id) + 1) || recommended.length + product_id
  return soldIn(world).sort((one, other) => rank(one) - rank(other))
}

// The home tab

const others = state('feed', world => seedFeed(world.begun))

const toFeedItem = ({ product_id, store_name, image, skus: [sku], is_tax_included, browse }: Product): MixedFeedItem =>
  ({ type: 'product', id: product_id, title: store_name, image, price: shopPrice(sku!.price), is_tax_included, views: browse })

/** Products, and after each of the first ones something else. */
function mix(world: World): MixedFeedItem[] {
  const between = others.of(world).map(({ author, ...item }): MixedFeedItem => {
    const { uid, nickname, avatar } = author ? world.person(author) : {}
    return { ...item, uid, publisher_nickname: nickname, publisher_avatar: avatar }
  })
  return recommendedIn(world).flatMap((product, place) => [toFeedItem(product), ...between.slice(place, place + 1)]).slice(0, 45)
}

routes.open.get<MixedFeedPage>('mixed/list', ({ world, query }) => paged(mix(world), query))

// The mall tab

const pageOf = (world: World, products: Product[], query: Record<string, string>): GoodsPage => {
  const { list, count } = paged(products, query)
  return { list: list.map(product => toGoodsItem(world, product)), count }
}

const offered = (world: World) => goodsOf(world).categories.slice(0, 10)

routes.open.get<MallCategory[]>('store/product/index/cate/recommend', ({ world }) =>
  offered(world).map(({ store_category_id, cate_name }) => ({ store_category_id, cate_name })))

routes.open.get<GoodsPage>('product/spu/hot/recommend', ({ world, query }) => pageOf(world, recommendedIn(world).slice(0, 45), query))

routes.open.get<GoodsPage>('product/spu/hot/hot', ({ world, query }) =>
  pageOf(world, soldIn(world).sort((one, other) => other.sales - one.sales).slice(0, 25), query))

routes.open.get<GoodsPage>('store/product/index/lst/:id', ({ world, params, query }) => {
  const { store_category_id } = goodsOf(world).categories.find(category => category.store_category_id === Number(params.id)) ?? refuse('分类不存在')
  return pageOf(world, recommendedIn(world).filter(product => categoryIdsOf(world, product)[0] === store_category_id), query)
})
