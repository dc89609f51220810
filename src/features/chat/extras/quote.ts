import { watch } from 'vue'
import IconQuote from '~icons/ph/quotes'
import { readCard } from '@/domain/cards/card'
import { kindNamed } from '@/domain/messages/kinds'
import { isCopy } from '@/domain/messages/message'
import type { Message } from '@/domain/messages/message'
import type { Quote } from '@/domain/messages/quote'
import { getSupplyQuoteDisplayData } from '@/domain/messages/supplyQuote'
import { toast } from '@/platform/feedback'
import { defineExtra } from '../extra'
import { newQuote } from '../quote/newQuote'
import QuoteBar from '../quote/QuoteBar.vue'
import { nameOf } from '../room'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    openQuotedCard: (quote: Quote) => void
  }
}

/** In a group one answers one message of many. */
export default defineExtra({
  in: ['group'],
  order: 30,
  views: { inField: QuoteBar },

  menu: [{
    label: '引用',
    icon: IconQuote,
    fits: message => !isCopy(message) && Boolean(kindNamed(message.kind).canQuote),
    run(message, { room, composer }) {
      composer.quote = newQuote(message as Message, nameOf(room, message.sender))
      room.following = true
      composer.field?.focus()
    },
  }],

  setup({ room, composer, actions, offer }) {
    offer({
      openQuotedCard({ type, source }) {
        const { postId, postType, card } = getSupplyQuoteDisplayData(source)
        if (!postId) return toast('该内容已失效')
        actions.openCard?.(readCard({ ...card, post_id: postId, post_type: postType, msn_type: type, group_id: room.group.id }))
      },
    })

    // The server takes no answer to what is gone.
    watch(() => composer.quote && room.timeline.gone.get(String(composer.quote.id)), (words) => {
      if (!words) return
      composer.quote = undefined
      toast(words)
    })
  },
})
