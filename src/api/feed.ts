import { HttpClient } from '@/session/request'
import type { GoodsPage } from './goods'
import { path } from './parameters'
import type { Id, List, Paging } from './parameters'

/** A product, a post, or a second-hand listing: an offer (`second_hand`) or a wish (`wantto_buy`). */
export interface MixedFeedItem {
  type: 'product' | 'community' | 'second_hand' | 'wantto_buy'
  /** Unique only within its type. */
  id: number
  /** Posts: the id to like. @also id */
  community_id?: number
  /** Posts. 1: pictures, 2: video. */
  is_type?: 1 | 2
  /** URLs, separated by commas. */
  image?: string
  video_link?: string
  title?: string
  price?: number | string
  /** Products. 0: unknown, 1: included, others: not included. */
  is_tax_included?: number
  views?: number
  publisher_avatar?: string
  publisher_nickname?: string
  uid?: number
  is_liked?: boolean
  likes?: number
  /** Second-hand listings: date and time. */
  create_time_text?: string
  /** Second-hand listings. 1: the viewer published it. */
  is_owner?: 0 | 1
}

export const getMixedList = (query: Paging) =>
  HttpClient.get<List<MixedFeedItem>>('mixed/list', query, { noAuth: true })

// The mall tab, with a list for each category

export interface MallCategory {
  /** @also store_category_id */
  id: Id
  cate_name: string
}

/** The categories, which are the tabs of the mall. */
export const getrecommend = () =>
  HttpClient.getList<MallCategory>('store/product/index/cate/recommend', {}, { noAuth: true })

/** Recommended products. */
export const getRecommendlist = (query: Paging) =>
  HttpClient.get<GoodsPage>('product/spu/hot/recommend', query, { noAuth: true })

/** Bestsellers of all categories. */
export const getllst = (query: Paging) => HttpClient.get<GoodsPage>('product/spu/hot/hot', query, { noAuth: true })

/** Products of a category. The server expects its id in the path and in the query. */
export const getrlst = ({ id, ...query }: Paging & { id: Id }) =>
  HttpClient.get<GoodsPage>(path`store/product/index/lst/${id}`, { id, ...query }, { noAuth: true })
