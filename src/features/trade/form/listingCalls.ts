import type { TradeForm, TradeListing } from '@/api/trade'
import { tradeKinds } from '@/domain/trade/tradeKinds'
import type { TradeKind } from '@/domain/trade/tradeKinds'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { ifMatches } from '@/session/lostReply'

/** The newest listings of the user, without unlisted and expired ones (`status` 1). */
const fetchOwnListings = async (kind: TradeKind) =>
  (await tradeKinds[kind].getOwnList({ status: 1, page: 1, limit: 10 })).data.list

const createListingCall = (kind: TradeKind, resultPage: string) =>
  createIdempotentCall(`listing_${kind}`, {
    send: async (form: TradeForm) => (await tradeKinds[kind].save(form)).data.id,
    existingIds: async () => (await fetchOwnListings(kind)).map(({ id }) => id),
    async find(form, isNew) {
      const { title, desc, price, phone, all_imgs } = form
      const matchesForm = (listing: TradeListing) => ifMatches(listing, { title, desc, price, phone, all_imgs })
      return (await fetchOwnListings(kind)).find(listing => isNew(listing.id) && matchesForm(listing))?.id
    },
    resultPage,
    askBeforeRepeating: ({ title }) => `发布“${title}”`,
  })

/** Publishes a new listing. */
export const listingCalls = {
  goods: createListingCall('goods', '“我的”里的“算力商品”'),
  wish: createListingCall('wish', '“我的”里的“算力需求”'),
}
