import { watch } from 'vue'
import IconAnswer from '~icons/ph/quotes'
import { readCard } from '@/domain/cards/card'
import type { Answered } from '@/domain/messages/answered'
import { getSupplyQuoteDisplayData } from '@/domain/messages/answeredCard'
import { kindNamed } from '@/domain/messages/kinds'
import { isCopy } from '@/domain/messages/message'
import type { Message } from '@/domain/messages/message'
import { toast } from '@/platform/feedback'
import { asAnswered } from '../answered/asAnswered'
import AnsweredBar from '../answered/AnsweredBar.vue'
import { defineExtra } from '../extra'
import { nameOf } from '../room'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    openAnsweredCard: (answered: Answered) => void
  }
}

/** In a group one answers one message of many. */
export default defineExtra({
  in: ['group'],
  order: 30,
  views: { inField: AnsweredBar },

  menu: [{
    label: '引用',
    icon: IconAnswer,
    fits: message => !isCopy(message) && Boolean(kindNamed(message.kind).canAnswer),
    run(message, { room, composer }) {
      composer.answered = asAnswered(message as Message, nameOf(room, message.sender))
      room.following = true
      composer.field?.focus()
    },
  }],

  setup({ room, composer, actions, offer }) {
    offer({
      openAnsweredCard({ type, source }) {
        const { postId, postType, card } = getSupplyQuoteDisplayData(source)
        if (!postId) return toast('该内容已失效')
        actions.openCard?.(readCard({ ...card, post_id: postId, post_type: postType, msn_type: type, group_id: room.group.id }))
      },
    })

    // The server takes no answer to what is gone.
    watch(() => composer.answered && room.timeline.gone.get(String(composer.answered.id)), (words) => {
      if (!words) return
      composer.answered = undefined
      toast(words)
    })
  },
})
