import type { MallCategory, MixedFeedItem } from '@/api/feed'
import type { GoodsPage } from '@/api/goods'
import { findGoods, goodsPage, orders } from './goods'
import { createRoutes, paged, refuse } from './routes'
import type { Viewer } from './routes'
import type { World } from './world'
import { postsOf } from './world/community'
import type { Post } from './world/community'
import { categoryIdsOf } from './world/coupons'
import { goodsOf, shopPrice } from './world/goods'
import type { Product } from './world/goods'
import { knownAs } from './world/records'
import { timeText } from './world/time'
import { isListed, listingsOf } from './world/trade'
import type { Listing } from './world/trade'

export const routes = createRoutes()

/** Puts the operators' selection first. */
function inFront<Row extends object>(rows: Row[], idOf: (row: Row) => number, ...first: number[]) {
  const chosen = first.flatMap(id => rows.find(row => idOf(row) === id) ?? [])
  return [...chosen, ...rows.filter(row => !chosen.includes(row))]
}

const recommendedIn = (world: World) => inFront(findGoods(world), ({ product_id }) => product_id, 1, 16, 38, 46, 61, 53, 5, 18, 26, 9)

// The home tab

function authorOf({ world, user }: Viewer, uid: number) {
  const { nickname, avatar } = knownAs(world, user?.uid, uid)!
  return { uid, publisher_nickname: nickname, publisher_avatar: avatar }
}

const productItem = ({ product_id, store_name, image, skus: [sku], is_tax_included, browse }: Product): MixedFeedItem =>
  ({ type: 'product', id: product_id, title: store_name, image, price: shopPrice(sku!.price), is_tax_included, views: browse })

const postItem = (viewer: Viewer, { community_id, is_type, title, content, image, video_link, uid, others, likedBy }: Post): MixedFeedItem => ({
  type: 'community',
  id: community_id,
  community_id,
  is_type,
  title: title || content,
  image: image.join(),
  video_link,
  likes: others + likedBy.size,
  is_liked: viewer.user !== undefined && likedBy.has(viewer.user.uid),
  ...authorOf(viewer, uid),
})

const listingItem = (viewer: Viewer, { kind, id, title, all_imgs, price, views, released_at, uid }: Listing): MixedFeedItem => ({
  type: kind === 'product' ? 'second_hand' : 'wantto_buy',
  id,
  title,
  image: all_imgs.join(),
  price: Number(price),
  views,
  create_time_text: timeText(released_at),
  is_owner: viewer.user?.uid === uid ? 1 : 0,
  ...authorOf(viewer, uid),
})

/** Alternates between all types. */
function mix(viewer: Viewer) {
  const { world } = viewer
  const listings = listingsOf(world).filter(listing => isListed(listing, world.now()))
  const of = (kind: Listing['kind']) => listings.filter(listing => listing.kind === kind)
  const kinds = [
    recommendedIn(world).map(productItem),
    inFront(postsOf(world).filter(({ status }) => status === 1), ({ community_id }) => community_id, 2).map(post => postItem(viewer, post)),
    inFront(of('product'), ({ id }) => id, 101).map(listing => listingItem(viewer, listing)),
    of('wanttobuy').map(listing => listingItem(viewer, listing)),
  ]
  return Array.from({ length: 12 }, (_, place) => kinds.flatMap(kind => kind[place] ?? [])).flat().slice(0, 45)
}

routes.open.get<{ list: MixedFeedItem[], count: number }>('mixed/list', call => paged(mix(call), call.query))

// The mall tab

routes.open.get<MallCategory[]>('store/product/index/cate/recommend', ({ world }) =>
  goodsOf(world).categories.slice(0, 10).map(({ store_category_id, cate_name }) => ({ id: store_category_id, cate_name })))

routes.open.get<GoodsPage>('product/spu/hot/recommend', ({ world, query }) => goodsPage(world, recommendedIn(world).slice(0, 45), query))

routes.open.get<GoodsPage>('product/spu/hot/hot', ({ world, query }) => goodsPage(world, findGoods(world).sort(orders.sales), query))

routes.open.get<GoodsPage>('store/product/index/lst/:id', ({ world, params, query }) => {
  const { store_category_id } = goodsOf(world).categories.find(category => category.store_category_id === Number(params.id)) ?? refuse('分类不存在')
  return goodsPage(world, recommendedIn(world).filter(product => categoryIdsOf(world, product)[0] === store_category_id), query)
})
