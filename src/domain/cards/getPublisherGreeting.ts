import { getFacts } from './card'
import type { SupplyCard } from './card'
import { kinds } from './kinds'

/** First message to the publisher of a legacy card. A model such as GPU / RTX 4090 is written as GPU/RTX 4090. */
export function getPublisherGreeting(card: SupplyCard) {
  const facts = getFacts(card)
  return kinds[card.kind].legacy?.buildGreeting((facts.model || facts.category).replace(/\s*\/\s*/g, '/'), facts) ?? ''
}
