import { watch } from 'vue'
import type { Fields } from '@/domain/fields'
import { learnShapes } from '@/domain/messages/pictureShapes'
import { useAppEvent } from '@/platform/events'
import type { ChatBannerTarget } from '@/realtime/banner/bannerTarget'
import { hideBanner, shownBanner } from '@/realtime/banner/messageBanner'
import { belongsTo } from './belongs'
import { loadBodies } from './bodies'
import { rememberSent } from './menu/withdrawing'
import { takeIn } from './room'
import type { Room } from './room'
import { forget, isNews, QUOTED_DELETED, withdraw } from './timeline/timeline'

/** Keeps the timeline in step with what the server tells while the room is open, in sight or not. */
export function useTimeline(room: Room) {
  async function hear(source: Fields) {
    if (!belongsTo(source, room.chat, room.conversationId, room.me.id)) return
    const learning = learnShapes([source])
    if (learning) await learning // all but pictures are there in the same step
    const before = room.timeline.entries
    void loadBodies([source])
    const [message] = takeIn(room, [source])
    if (message?.own) rememberSent(message)
    const isEcho = room.timeline.entries.length === before.length
    if (!message || isEcho) return
    if (message.own && !message.event && message.kind !== 'withdrawn') room.following = true
    if (!room.following && isNews(message)) room.unseen += 1
  }

  // What people write in any kind of chat is also told as `chat`.
  for (const event of ['chat', 'back_chat', 'reply', 'send_chat'] as const) useAppEvent(event, hear)

  const leadsHere = (target: ChatBannerTarget) => target.type === 'chat.group'
    ? room.chat.kind === 'group' && target.group_id === room.chat.group_id
    : target.service_user_id > 0 && target.service_user_id === room.conversationId

  // Who can read it right here needs no banner over the page.
  watch([shownBanner, () => room.visible, () => room.chat, () => room.conversationId], ([banner]) => {
    if (room.visible && banner && leadsHere(banner.target)) hideBanner()
  }, { immediate: true, flush: 'sync' })

  useAppEvent('revoke', ({ log_id, service_log_id }) => {
    room.timeline = withdraw(room.timeline, log_id ?? service_log_id)
  })

  useAppEvent('groupChatHistoryDeleted', ({ groupId, deletedLogIds }) => {
    if (room.chat.kind === 'group' && String(groupId) === String(room.chat.group_id)) {
      room.timeline = forget(room.timeline, new Map(deletedLogIds.map(id => [String(id), QUOTED_DELETED])))
    }
  })

  return { hear }
}
