import { shallowReactive } from 'vue'
import { createInjectionState } from '../createInjectionState'

// `type` of the suggestions for orders and refunds. Their `content` is the id.
export const ORDER = 5
export const REFUND = 6

/**
 * The product, listing, order or refund from which the chat was opened: type and content of the message that shows its
 * card.
 */
export interface CardSuggestion {
  readonly type: number
  readonly content: string
}

interface CardSuggestions {
  items: readonly CardSuggestion[]
  /** Returns whether the card was sent. If not, it stays above the composer. */
  send: (suggestion: CardSuggestion) => boolean
  dismiss: (suggestion: CardSuggestion) => void
}

function createCardSuggestions(items: readonly CardSuggestion[], sendCard: (suggestion: CardSuggestion) => boolean) {
  const suggestions: CardSuggestions = shallowReactive({
    items,
    send(suggestion: CardSuggestion) {
      const isSent = sendCard(suggestion)
      if (isSent) suggestions.dismiss(suggestion)
      return isSent
    },
    dismiss(suggestion: CardSuggestion) {
      suggestions.items = suggestions.items.filter(other => other !== suggestion)
    },
  })
  return suggestions
}

export const [provideCardSuggestions, useCardSuggestions] = createInjectionState(createCardSuggestions)
