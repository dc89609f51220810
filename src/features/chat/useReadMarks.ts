import { computed, watch } from 'vue'
import { readNotice } from '@/api/notices'
import type { ChatReadReceipt } from '@/domain/messages/readReceipt'
import { emitAppEvent, useAppEvent } from '@/platform/events'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { useAppStore } from '@/session/store'
import type { Room } from './room'
import { getNewestId } from './timeline/timeline'

/** Minimum milliseconds between two requests. */
const MARK_INTERVAL = 1000

/** Marks the messages that the user has seen as read: on the server, in the conversation list and in the phone's notifications. */
export function useReadMarks(room: Room) {
  /** 0 for a private or merchant chat until its history is loaded. */
  const getConversationId = () => room.chat.kind === 'group' ? room.chat.group_id : room.conversationId
  /** A removed member may see only the reason of the removal, which counts as reading, too. */
  const isReading = computed(() => room.visible && getConversationId() > 0 && (room.historyState === 'loaded' || room.removalReason !== ''))
  const getNewestIncomingId = () => room.timeline.entries.findLast(({ id, isOwn }) => id !== undefined && !isOwn)?.id ?? 0

  /**
   * Id of the newest message by others that the user has seen. -1 until they open the chat, 0 until they see such a message. In a group, the
   * list has to show its end. In other chats all messages count, because the server marks them as read while the chat is open.
   */
  const seenId = computed<number>((previousId = -1) => {
    if (!isReading.value) return previousId
    const showsNewest = room.followsNewest && !room.isListCovered
    return Math.max(previousId, showsNewest || room.chat.kind !== 'group' ? getNewestIncomingId() : 0)
  })
  /** `seenId` at the last request. -1 after a failure. */
  let markedId = -1
  let markedAt = -Infinity
  let isRunning = false
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Sends one request at a time. */
  function scheduleMark() {
    if (isReading.value && !isRunning && seenId.value > markedId) timer ??= setTimeout(markAsRead, markedAt + MARK_INTERVAL - performance.now())
  }

  async function markAsRead() {
    clearTimeout(timer)
    timer = undefined
    // The request marks the whole conversation, so it waits until the user has seen all messages.
    if (seenId.value <= markedId || seenId.value < getNewestIncomingId()) return
    markedId = seenId.value
    markedAt = performance.now()
    isRunning = true
    try {
      await sendReadMark()
    } catch (error) {
      markedId = -1
      console.warn('[chat] the conversation could not be marked as read', error)
      return
    } finally {
      isRunning = false
    }
    scheduleMark()
  }

  async function sendReadMark() {
    const { chat, timeline } = room
    const isGroup = chat.kind === 'group'
    const id = getConversationId()
    if (String(useAppStore().uid) !== String(room.me.id)) return // the room may be closing after a user switch
    const last_log_id = getNewestId(timeline)
    // Action 6 marks a group as read, and action 5 any other chat.
    await readNotice(0, isGroup ? { action: 6, group_id: id } : { action: 5, service_user_id: id })
    void noticeCountRefresher.refreshAfterRead()
    void pushFacade.clearConversationNotification(chat)
    const receipt: ChatReadReceipt = isGroup ? { isGroup: true, group_id: id, last_log_id } : { service_user_id: id, last_log_id }
    emitAppEvent('chat_read', receipt)
    emitAppEvent('refresh_unread_count') // the messages tab repeats `refreshAfterRead`, which sends no second request
  }

  watch([isReading, seenId], (_, [wasReading]) => {
    // The server marks new messages in other chats itself. Their notifications and their count in the conversation list wait until the user leaves.
    if (!wasReading || room.chat.kind === 'group') scheduleMark()
  }, { immediate: true })
  // On leaving, sends the scheduled request at once. Later it would also mark messages that the user hasn't seen.
  watch(() => room.visible, (visible) => { if (!visible) void markAsRead() }, { flush: 'sync' })
  useAppEvent('socket_open', scheduleMark) // after a failure
}
