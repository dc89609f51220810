import { computed, watch } from 'vue'
import IconAnswer from '~icons/ph/quotes'
import { getMessagesAround } from '@/api/groupMessages'
import { readCard } from '@/domain/cards/card'
import type { Answered } from '@/domain/messages/answered'
import { getSupplyQuoteDisplayData } from '@/domain/messages/answeredCard'
import { groupIdOf } from '@/domain/messages/chat'
import { kindNamed } from '@/domain/messages/kinds'
import { isCopy } from '@/domain/messages/message'
import type { Message } from '@/domain/messages/message'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { getErrorMessage, isRefusal } from '@/session/errors'
import AnsweredBar from '../answered/AnsweredBar.vue'
import { asAnswered } from '../answered/asAnswered'
import { defineExtra } from '../extra'
import { isKnown, nameOf } from '../room'
import { ANSWERED_DELETED, deleteMessages, hasMessage } from '../timeline/timeline'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    openAnsweredCard: (answered: Answered) => void
  }
}

/** Replies that quote a message, in groups. */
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

    // The server refuses replies to deleted messages.
    watch(() => composer.answered && room.timeline.gone.get(String(composer.answered.id)), (reason) => {
      if (!reason) return
      composer.answered = undefined
      toast(reason)
    }, { immediate: true })

    /**
     * Id of the quoted message if it is older than the loaded ones. Then no event tells that it was deleted while the
     * app was in the background.
     */
    const unloadedId = computed(() => {
      const id = Number(composer.answered?.id ?? 0)
      return isKnown(room) && id && !hasMessage(room.timeline, id) ? id : 0
    })
    const isHere = useStaleGuard().start()

    async function checkDeleted() {
      const id = unloadedId.value
      if (!id) return
      const isGone = await getMessagesAround(groupIdOf(room.chat), id, 2).then(({ data }) => {
        const ids = data.list.map(message => Number(message.log_id))
        return !ids.includes(id) && ids.some(other => other < id) && ids.some(other => other > id)
      }, error => isRefusal(error) && /撤回|删除|不存在/.test(getErrorMessage(error, '')))
      if (isGone && isHere()) room.timeline = deleteMessages(room.timeline, new Map([[String(id), ANSWERED_DELETED]]))
    }
    watch(unloadedId, checkDeleted, { immediate: true })
    useAppEvent('socket_open', checkDeleted)
  },
})
