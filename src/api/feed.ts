import { HttpClient } from '@/session/request'
import type { GoodsPage } from './goods'
import { forAll, path } from './parameters'
import type { Id, List, Paging } from './parameters'

/** A card of the home feed: goods of the mall, a post, or a second-hand listing. */
export interface MixedFeedItem {
  type: 'product' | 'community' | 'second_hand' | 'wantto_buy'
  /** Among those of its kind. */
  id: number
  /** For posts: what is liked; the id when it is missing. */
  community_id?: number
  /** For posts: 1 pictures, 2 a film. */
  is_type?: 1 | 2
  /** Addresses with commas between them. */
  image?: string
  video_link?: string
  title?: string
  price?: number | string
  /** For goods: 0 not said, 1 included, everything else not included. */
  is_tax_included?: number
  views?: number
  publisher_avatar?: string
  publisher_nickname?: string
  uid?: number
  is_liked?: boolean
  likes?: number
  /** For second-hand goods: day and time. */
  create_time_text?: string
  /** For listings: whether the viewer published it. */
  is_owner?: 0 | 1
}

export const getMixedList = (query: Paging) => HttpClient.get<List<MixedFeedItem>>('mixed/list', query, forAll)

// The mall tab: a list of its own for each category

/** A category that the mall tab offers. */
export interface MallCategory {
  /** @also store_category_id */
  id: Id
  cate_name: string
}

export const getrecommend = () => HttpClient.getList<MallCategory>('store/product/index/cate/recommend', {}, forAll)

/** What the platform recommends. */
export const getRecommendlist = (query: Paging) => HttpClient.get<GoodsPage>('product/spu/hot/recommend', query, forAll)

/** What sells best of everything. */
export const getllst = (query: Paging) => HttpClient.get<GoodsPage>('product/spu/hot/hot', query, forAll)

/** What is there of one category. */
export const getrlst = ({ id, ...query }: Paging & { id: Id }) =>
  HttpClient.get<GoodsPage>(path`store/product/index/lst/${id}`, { id, ...query }, forAll)
