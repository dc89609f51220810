import type { TradeCategory, TradeListing } from '@/api/trade'
import type { World } from '.'
import { seedListingComments, seedListings, tradeCategories } from './seed/trade'
import { state } from './state'
import { dayText } from './time'

/** Goods on offer, or a wish to buy; as the addresses call them. */
export type TradeKind = 'product' | 'wanttobuy'

/** People by name, and others of whom only the number is known. */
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
  /** Since when it waits for its review. */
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
  /** The comment at the head of the thread; 0 for that one itself. */
  parent: number
  /** Whom an answer answers. */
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

/** 3: its last day is over. */
export function statusOf({ on_shelf, validity_time }: Listing, now: number) {
  if (!on_shelf) return 2
  return validity_time < dayText(now) ? 3 : 1
}

/** What everybody finds in the market. */
export const isListed = (listing: Listing, now: number) => listing.review_status === 1 && statusOf(listing, now) === 1

/** On somebody's page; on their own they also find what they have taken off the shelf. */
export const isOnPage = (listing: Listing, now: number, viewer?: number) => isListed(listing, now) || (listing.uid === viewer && listing.review_status === 1)

export const categoriesIn = (pid?: unknown): TradeCategory[] => {
  const found = pid ? tradeCategories.find(({ id }) => id === Number(pid))?.children ?? [] : tradeCategories
  return found.map(({ id, category }) => ({ id, category }))
}

export const topCategoryOf = (id: number) => tradeCategories.find(top => top.id === id || top.children.some(child => child.id === id))?.id ?? 0
