import { readAs } from '@/session/coerceReply'

/** Versions of a card, to compare two states of it. @also card_payload supply_card_v2 card_data data */
interface CardVersion {
  /** @also version */
  entry_revision: number
  quote_count: number
}

/** Reads only the version from a message's content. The full card has its own coercer, which the first screen shouldn't load. */
export const readCardVersion = (content: unknown) => readAs<Partial<CardVersion>>(content)
