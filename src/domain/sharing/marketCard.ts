import type { MarketShareChatSnapshot } from './marketShare'

/** The server expects numeric ids as numbers. */
function toNumericId(value: unknown) {
  const text = String(value ?? '').trim()
  return /^\d+$/.test(text) ? Number(text) : text
}

/**
 * Content of a message with a second-hand listing: everything that its card shows. `spId` is the listing's id, `uuid`
 * that of its owner.
 */
export function buildMarketCardPayload(listing: MarketShareChatSnapshot) {
  const { spId, uuid, title, main_img, price, desc, quality, situation, release_time } = listing
  const optionalFields = Object.entries({ desc, quality, situation, release_time }).filter(([, value]) =>
    String(value ?? '').trim(),
  )
  return {
    id: toNumericId(spId),
    uid: toNumericId(uuid),
    title: title || '',
    main_img: main_img || '',
    price: String(price ?? ''),
    ...Object.fromEntries(optionalFields),
  }
}
