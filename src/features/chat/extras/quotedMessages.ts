import { computed, watch } from 'vue'
import IconQuote from '~icons/ph/quotes'
import { getMessagesAround } from '@/api/groupMessages'
import { readCard } from '@/domain/cards/card'
import { getGroupId } from '@/domain/messages/chat'
import { getKind } from '@/domain/messages/kinds'
import { isLocalCopy } from '@/domain/messages/message'
import type { Message } from '@/domain/messages/message'
import { getSupplyQuoteDisplayData } from '@/domain/messages/quotedCard'
import type { QuotedMessage } from '@/domain/messages/quotedMessage'
import { isMessageGoneError } from '@/domain/refusals'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { isRefusal } from '@/session/errors'
import { defineExtra } from '../extra'
import QuotedMessageBar from '../quotedMessage/QuotedMessageBar.vue'
import { toQuotedMessage } from '../quotedMessage/toQuotedMessage'
import { isChatIdKnown, getSenderName } from '../room'
import { QUOTE_DELETED_TEXT, deleteMessages, hasMessage } from '../timeline/timeline'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    openQuotedCard: (quotedMessage: QuotedMessage) => void
  }
}

/** Replies that quote a message, in groups. */
export default defineExtra({
  in: ['group'],
  order: 30,
  views: { inField: QuotedMessageBar },

  menu: [
    {
      label: '引用',
      icon: IconQuote,
      isAvailable: message => !isLocalCopy(message) && Boolean(getKind(message.kind).canBeQuoted),
      run(message, { room, composer }) {
        composer.quotedMessage = toQuotedMessage(message as Message, getSenderName(room, message.sender))
        room.followsNewest = true
        composer.field?.focus()
      },
    },
  ],

  setup({ room, composer, actions, addActions }) {
    addActions({
      openQuotedCard({ type, source }) {
        const { postId, postType, card } = getSupplyQuoteDisplayData(source)
        if (!postId) return toast('该内容已失效')
        actions.openCard?.(
          readCard({ ...card, post_id: postId, post_type: postType, msn_type: type, group_id: room.group.id }),
        )
      },
    })

    // The server refuses replies that quote a deleted message, so such a quote is removed from the composer.
    watch(
      () => composer.quotedMessage && room.timeline.removalTextById.get(String(composer.quotedMessage.id)),
      reason => {
        if (!reason) return
        composer.quotedMessage = undefined
        toast(reason)
      },
      { immediate: true },
    )

    /**
     * Id of the quoted message if it isn't among the loaded ones, otherwise 0. Only a request can tell whether such a
     * message was deleted while the socket was disconnected.
     */
    const unloadedQuotedId = computed(() => {
      const id = Number(composer.quotedMessage?.id ?? 0)
      return isChatIdKnown(room) && id && !hasMessage(room.timeline, id) ? id : 0
    })
    const isCurrent = useStaleGuard().start() // until the chat closes or the user changes

    async function checkDeleted() {
      const id = unloadedQuotedId.value
      if (!id) return
      let isDeleted: boolean
      try {
        // Asks for one message on each side. If the reply has both, but not the quoted message between them, that was
        // deleted.
        const { data } = await getMessagesAround(getGroupId(room.chat), id, 2)
        const ids = data.list.map(message => Number(message.log_id))
        const hasNeighbours = ids.some(other => other < id) && ids.some(other => other > id)
        isDeleted = hasNeighbours && !ids.includes(id)
      } catch (error) {
        isDeleted = isRefusal(error) && isMessageGoneError(error)
      }
      if (isDeleted && isCurrent())
        room.timeline = deleteMessages(room.timeline, new Map([[String(id), QUOTE_DELETED_TEXT]]))
    }
    watch(unloadedQuotedId, checkDeleted, { immediate: true })
    useAppEvent('socket_open', checkDeleted)
  },
})
