import type { TradeCategory, TradeListing } from '@/api/trade'
import type { World } from '.'
import { seedListingComments, seedListings, tradeCategories } from './seed/trade'
import { state } from './state'
import { dayText } from './time'

/** Offers and purchase requests. URLs contain these words. */
export type TradeKind = 'product' | 'wanttobuy'

/** Users, and a number of others. */
export interface Crowd {
  others: number
  people: Set<number>
}

export const crowd = (others = 0): Crowd => ({ others, people: new Set() })
export const sizeOf = ({ others, people }: Crowd) => others + people.size

type Written = Pick<TradeListing, 'uid' | 'title' | 'desc' | 'phone' | 'price' | 'all_imgs' | 'province' | 'city' | 'category_id' | 'quality' | 'situation' | 'validity_time' | 'is_urgent'>

export interface Listing extends Written {
  kind: TradeKind
  id: number
  is_high_quality: 0 | 1
  on_shelf: boolean
  review_status: 0 | 1 | 2 | 3
  /** Start of the review. */
  waits_since?: number
  released_at: number
  views: number
  forwarded: number
  liked: Crowd
  collected: Crowd
}

export interface ListingComment {
  id: number
  kind: TradeKind
  listing: number
  uid: number
  /** The top-level comment of a reply. 0: this is one. */
  parent: number
  /** The user that a reply answers. */
  to: number
  content: string
  liked: Crowd
  created_at: number
}

const listings = state('listings', seedListings)
const comments = state('listing comments', seedListingComments)

export const listingsOf = (world: World) => listings.of(world)
export const listingCommentsOf = (world: World) => comments.of(world)

export const findListing = (world: World, kind: TradeKind, id: unknown) =>
  listingsOf(world).find(listing => listing.kind === kind && listing.id === Number(id))

/** 1: listed, 2: unlisted, 3: expired. */
export function statusOf({ on_shelf, validity_time }: Listing, now: number) {
  if (!on_shelf) return 2
  return validity_time < dayText(now) ? 3 : 1
}

/** Whether all users see it in lists. */
export const isListed = (listing: Listing, now: number) => listing.review_status === 1 && statusOf(listing, now) === 1

/** Whether a user's page shows it. Owners also see their unlisted ones. */
export const isOnPage = (listing: Listing, now: number, viewer?: number) => isListed(listing, now) || (listing.uid === viewer && listing.review_status === 1)

export const categoriesIn = (pid?: unknown): TradeCategory[] => {
  const found = pid ? tradeCategories.find(({ id }) => id === Number(pid))?.children ?? [] : tradeCategories
  return found.map(({ id, category }) => ({ id, category }))
}

export const topCategoryOf = (id: number) => tradeCategories.find(top => top.id === id || top.children.some(child => child.id === id))?.id ?? 0
