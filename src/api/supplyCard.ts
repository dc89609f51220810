import { readAs } from '@/session/coerceReply'

/** Numbers that increase when a card changes: `quote_count` for a legacy card, `entry_revision` for others. @also card_payload supply_card_v2 card_data data */
interface CardVersion {
  /** @also version */
  entry_revision: number
  quote_count: number
}

/**
 * Reads only the version from a message's content. The full card has its own coercer, which the first screen shouldn't
 * load.
 */
export const readCardVersion = (content: unknown) => readAs<Partial<CardVersion>>(content)
