import { HttpClient } from '@/session/request'
import type { GoodsPage } from './goods'
import { path } from './parameters'
import type { Id, Paging } from './parameters'

/** A card of the home tab's feed: something of the mall, of the community or of the second-hand market. Figures may come as texts. */
export interface MixedFeedItem {
  type: 'product' | 'community' | 'second_hand' | 'wantto_buy'
  id?: Id
  /** What a post is liked by, where it isn't `id`. */
  community_id?: Id
  /** Of a post: 1 with pictures, 2 a video. */
  is_type?: number
  /** Addresses with commas between them. */
  image?: string
  video_link?: string
  title?: string
  price?: number | string
  /** 0 not said, 1 included, everything else not included. */
  is_tax_included?: number | string
  views?: number
  publisher_avatar?: string
  publisher_nickname?: string
  uid?: Id
  is_liked?: boolean
  likes?: number
  /** Like "2026-06-17 09:38:00". */
  create_time_text?: string
  /** 1 for the viewer's own listing. */
  is_owner?: 0 | 1
}

export interface MixedFeedPage {
  list: MixedFeedItem[]
  count: number
}

const forAll = { noAuth: true }

export const getMixedList = (query: Paging) => HttpClient.get<MixedFeedPage>('mixed/list', query, forAll)

// The mall tab: a list of its own for each category

/** A category that the mall tab offers. */
export interface MallCategory {
  id?: Id
  store_category_id?: Id
  cate_name: string
}

export const getrecommend = () => HttpClient.get<MallCategory[]>('store/product/index/cate/recommend', {}, forAll)

/** What the platform recommends. */
export const getRecommendlist = (query: Paging) => HttpClient.get<GoodsPage>('product/spu/hot/recommend', query, forAll)

/** What sells best of everything. */
export const getllst = (query: Paging) => HttpClient.get<GoodsPage>('product/spu/hot/hot', query, forAll)

/** What is there of one category. */
export const getrlst = ({ id, ...query }: Paging & { id: Id }) =>
  HttpClient.get<GoodsPage>(path`store/product/index/lst/${id}`, { id, ...query }, forAll)
