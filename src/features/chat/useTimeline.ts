import { watch } from 'vue'
import type { MessageFrame } from '@/api/frames'
import { isSameChat } from '@/domain/messages/chat'
import { learnShapes } from '@/domain/messages/pictureShapes'
import { useAppEvent } from '@/platform/events'
import { hideBanner, shownBanner } from '@/realtime/banner/messageBanner'
import { loadBodies } from './bodies'
import { rememberEcho } from './menu/useWithdrawing'
import { isAbout, takeIn } from './room'
import type { Room } from './room'
import { ANSWERED_DELETED, deleteMessages, countsAsUnread, withdraw } from './timeline/timeline'

/** Applies the socket's messages and changes to the timeline while the room exists, visible or not. */
export function useTimeline(room: Room) {
  async function receive(source: MessageFrame) {
    if (!isAbout(room, source)) return
    const shapesLoading = learnShapes([source])
    if (shapesLoading) await shapesLoading // only pictures have to wait, for their size; other messages are added in the same tick
    const before = room.timeline.entries
    void loadBodies([source])
    const [message] = takeIn(room, [source])
    if (message?.own) rememberEcho(message)
    const isEcho = room.timeline.entries.length === before.length
    if (!message || isEcho) return
    if (message.own && !message.event && message.kind !== 'withdrawn') room.following = true
    if (!room.following && countsAsUnread(message)) room.unseen += 1
  }

  // Text messages of every kind of chat also arrive as `chat`.
  for (const event of ['chat', 'back_chat', 'reply', 'send_chat'] as const) useAppEvent(event, receive)

  // A message in the visible room needs no banner.
  watch([shownBanner, () => room.visible, () => room.chat], ([banner]) => {
    if (room.visible && isSameChat(banner?.chat, room.chat)) hideBanner()
  }, { immediate: true, flush: 'sync' })

  useAppEvent('revoke', ({ log_id }) => { room.timeline = withdraw(room.timeline, log_id) })

  useAppEvent('groupChatHistoryDeleted', ({ groupId, deletedLogIds }) => {
    if (room.chat.kind === 'group' && String(groupId) === String(room.chat.group_id)) {
      room.timeline = deleteMessages(room.timeline, new Map(deletedLogIds.map(id => [String(id), ANSWERED_DELETED])))
    }
  })

  return { receive }
}
