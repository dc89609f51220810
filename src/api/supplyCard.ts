import { readAs } from '@/session/coerceReply'

/** What tells a newer state of a card from a former one. @also card_payload supply_card_v2 card_data data */
interface CardVersion {
  /** @also version */
  entry_revision: number
  quote_count: number
}

/** From the content of a message. The rest of a card is read when somebody sees it: its fields are no part of the first screen. */
export const readCardVersion = (content: unknown) => readAs<Partial<CardVersion>>(content)
