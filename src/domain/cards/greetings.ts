import { getFacts } from './card'
import type { SupplyCard } from './card'
import { kinds } from './kinds'

/** The first words to who has published an older card; with the others people begin themselves. */
export function greetPublisher(card: SupplyCard) {
  const facts = getFacts(card)
  return kinds[card.kind].older?.greet((facts.model || facts.category).replace(/\s*\/\s*/g, '/'), facts) ?? ''
}
