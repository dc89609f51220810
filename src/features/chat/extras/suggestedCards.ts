import { watch } from 'vue'
import { consumeMarketShareChatSnapshot } from '@/domain/sharing/marketShare'
import { findSharedItem } from '@/domain/sharing/sharedItem'
import { usePage } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import { defineExtra } from '../extra'
import { rememberListingCardSent, wasListingCardSent } from '../suggestedCards/sentListingCards'
import SuggestedCards from '../suggestedCards/SuggestedCards.vue'
import { ORDER, provideCardSuggestions, REFUND } from '../suggestedCards/useCardSuggestions'
import type { CardSuggestion } from '../suggestedCards/useCardSuggestions'

/** After opening the chat from a listing, a product or an order, offers to send its card from above the composer. */
export default defineExtra({
  in: ['private', 'service'],
  order: 10,
  views: { aboveComposer: SuggestedCards },

  setup({ room, send }) {
    const { query } = usePage<'/pages/chat/customer_list/chat'>()
    /** The listing from whose page the chat was opened. */
    const sourceListing = consumeMarketShareChatSnapshot(query)
    /**
     * Only set if the chat was opened from a second-hand listing. Then `query.uuid` is the id of the listing's owner.
     */
    const listingId = sourceListing?.spId ?? query.spId
    const initialSuggestions: CardSuggestion[] = []
    if (query.order_id) initialSuggestions.push({ type: ORDER, content: query.order_id })
    if (query.refund_order_id && query.refund_order_id !== '0')
      initialSuggestions.push({ type: REFUND, content: query.refund_order_id })

    function sendCard(suggestion: CardSuggestion) {
      const { sendIntroduction } = room
      room.sendIntroduction = undefined // otherwise `send` would first send the listing's card by itself
      const isSent = send(suggestion)
      if (!isSent) room.sendIntroduction = sendIntroduction
      else if (listingId) rememberListingCardSent(room.me.id, query.uuid!, listingId)
      return isSent
    }
    const suggestions = provideCardSuggestions(initialSuggestions, sendCard)

    const loadedItem = useLoad(async () => ({ data: { item: await findSharedItem(query, sourceListing) } }))
    watch(
      () => loadedItem.data?.item,
      item => {
        const suggestion = { type: item!.type, content: String(item!.content) }
        suggestions.items = [suggestion, ...suggestions.items]
        // Only if the chat was opened from the listing's page, because a link could contain any id.
        if (!sourceListing || !query.uuid) return
        room.sendIntroduction = () => {
          const isSuggested = suggestions.items.includes(suggestion) // until it is sent or dismissed
          if (!isSuggested || wasListingCardSent(room.me.id, query.uuid!, listingId!)) return true
          return suggestions.send(suggestion)
        }
      },
      { once: true },
    )
  },
})
