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
    const suggestions = provideCardSuggestions(
      [
        ...(query.order_id ? [{ type: ORDER, content: query.order_id }] : []),
        ...(query.refund_order_id && query.refund_order_id !== '0'
          ? [{ type: REFUND, content: query.refund_order_id }]
          : []),
      ],
      suggestion => {
        const { sendIntroduction } = room
        room.sendIntroduction = undefined // otherwise `send` would first send the listing's card by itself
        const isSent = send(suggestion)
        if (!isSent) room.sendIntroduction = sendIntroduction
        else if (listingId) rememberListingCardSent(room.me.id, query.uuid!, listingId)
        return isSent
      },
    )

    const loadedItem = useLoad(async () => ({ data: { item: await findSharedItem(query, sourceListing) } }))
    watch(
      () => loadedItem.data?.item,
      item => {
        const suggestion = { type: item!.type, content: String(item!.content) }
        suggestions.items = [suggestion, ...suggestions.items]
        if (sourceListing && query.uuid) sendBeforeFirstMessage(suggestion)
      },
      { once: true },
    )

    /**
     * Sends the listing's card to its owner before the user's first message. Only if the chat was opened from the
     * listing's page, because a link could contain any id.
     */
    function sendBeforeFirstMessage(suggestion: CardSuggestion) {
      room.sendIntroduction = () => {
        if (!suggestions.items.includes(suggestion) || wasListingCardSent(room.me.id, query.uuid!, listingId!)) return
        // `room.sendIntroduction` runs only once: sets it again for the next message.
        if (!suggestions.send(suggestion)) sendBeforeFirstMessage(suggestion)
      }
    }
  },
})
