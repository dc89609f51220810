import type { World } from '.'
import type { TradeCategory, TradeListing } from '@/api/trade'
import { seedListingComments, seedListings, tradeCategories } from './seed/trade'
import { formatDay } from './time'
import { worldState } from './worldState'

/** Offers and wishes. URLs contain these words. */
export type TradeKind = 'product' | 'wanttobuy'

/** Counts users: those in `uids`, and a number of others who aren't known by id. */
export interface UserTally {
  otherCount: number
  uids: Set<number>
}

export const createTally = (otherCount = 0): UserTally => ({ otherCount, uids: new Set() })
export const countUsers = ({ otherCount, uids }: UserTally) => otherCount + uids.size

type ListingFields = Pick<
  TradeListing,
  | 'uid'
  | 'title'
  | 'desc'
  | 'phone'
  | 'price'
  | 'all_imgs'
  | 'province'
  | 'city'
  | 'category_id'
  | 'quality'
  | 'situation'
  | 'validity_time'
  | 'is_urgent'
>

export interface Listing extends ListingFields {
  kind: TradeKind
  id: number
  is_high_quality: 0 | 1
  on_shelf: boolean
  /** 0: under review, 1: approved, 2: refused, 3: banned. */
  review_status: 0 | 1 | 2 | 3
  /** Start of the review. */
  reviewStartedAt?: number
  released_at: number
  views: number
  forwarded: number
  liked: UserTally
  collected: UserTally
}

export interface ListingComment {
  id: number
  kind: TradeKind
  listingId: number
  uid: number
  /** The top-level comment to which a reply belongs. 0 for a top-level comment. */
  parentId: number
  /** The user that a reply answers. */
  replyToUid: number
  content: string
  liked: UserTally
  created_at: number
}

const listings = worldState('listings', seedListings)
const comments = worldState('listing comments', seedListingComments)

export const listingsOf = (world: World) => listings.of(world)
export const listingCommentsOf = (world: World) => comments.of(world)

export const findListing = (world: World, kind: TradeKind, id: unknown) =>
  listingsOf(world).find(listing => listing.kind === kind && listing.id === Number(id))

/** 1: listed, 2: unlisted, 3: expired. */
export function getListingStatus({ on_shelf, validity_time }: Listing, now: number) {
  if (!on_shelf) return 2
  return validity_time < formatDay(now) ? 3 : 1
}

/** Whether all users see it in lists. */
export const isListed = (listing: Listing, now: number) =>
  listing.review_status === 1 && getListingStatus(listing, now) === 1

/** Whether a user's page shows it. Owners also see their unlisted ones. */
export const isOnProfile = (listing: Listing, now: number, viewer?: number) =>
  isListed(listing, now) || (listing.uid === viewer && listing.review_status === 1)

/** The subcategories of a category, or the top-level categories. */
export const getCategories = (parentId?: unknown): TradeCategory[] => {
  const categories = parentId
    ? (tradeCategories.find(({ id }) => id === Number(parentId))?.children ?? [])
    : tradeCategories
  return categories.map(({ id, category }) => ({ id, category }))
}

export const getTopCategoryId = (id: number) =>
  tradeCategories.find(top => top.id === id || top.children.some(child => child.id === id))?.id ?? 0
