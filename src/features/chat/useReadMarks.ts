import { computed, onScopeDispose, watch } from 'vue'
import { readNotice } from '@/api/notices'
import type { ChatReadReceipt } from '@/domain/messages/readReceipt'
import { emitAppEvent, useAppEvent } from '@/platform/events'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { useAppStore } from '@/session/store'
import type { Room } from './room'

/** Minimum milliseconds between two requests. */
const MARK_INTERVAL = 1000

/** Marks messages as read on the server, in the conversation list and in the phone's notifications. */
export function useReadMarks(room: Room) {
  let isRunning = false
  let needsAnotherRun = false
  /** The last request failed. */
  let hasFailed = false
  let markedAt = -Infinity
  let timer: ReturnType<typeof setTimeout> | undefined

  const scheduleMark = () => { timer ??= setTimeout(markAsRead, markedAt + MARK_INTERVAL - performance.now()) }

  /** Sends one request at a time. Calls during a request lead to one more after it. */
  async function markAsRead() {
    clearTimeout(timer)
    timer = undefined
    markedAt = performance.now()
    needsAnotherRun = true
    if (isRunning) return
    isRunning = true
    while (needsAnotherRun) {
      needsAnotherRun = hasFailed = false
      await sendReadMark().catch((error) => {
        hasFailed = true
        console.warn('[chat] the conversation could not be marked as read', error)
      })
    }
    isRunning = false
  }

  async function sendReadMark() {
    const { chat, conversationId } = room
    const isGroup = chat.kind === 'group'
    const id = isGroup ? chat.group_id : conversationId
    if (!id || String(useAppStore().uid) !== String(room.me.id)) return // the room may be closing after a user switch
    // Action 6 marks a group as read, and action 5 any other chat.
    await readNotice(0, isGroup ? { action: 6, group_id: id } : { action: 5, service_user_id: id })
    void noticeCountRefresher.refreshAfterRead()
    void pushFacade.clearConversationNotification(chat)
    const receipt: ChatReadReceipt = isGroup ? { isGroup: true, group_id: id } : { service_user_id: id }
    emitAppEvent('chat_read', receipt)
    emitAppEvent('refresh_unread_count') // the messages tab repeats `refreshAfterRead`, which sends no second request
  }

  /**
   * Id of the newest message that the user has seen in a group. It changes only while the list shows its end. Always 0 in
   * other chats, whose messages the server marks as read while the chat is open.
   */
  const lastSeenId = computed<number>((previousId = 0) => {
    if (room.chat.kind !== 'group' || !room.followsNewest) return previousId
    const lastIncoming = room.timeline.entries.findLast(({ id, isOwn }) => id !== undefined && !isOwn)
    return Math.max(previousId, lastIncoming?.id ?? 0)
  })

  let hasBeenRead = false
  // Runs again for each newly seen message, and when the conversation's id becomes known. A removed member may see only the reason of the
  // removal, which counts as reading, too.
  watch([() => room.visible && (room.historyState === 'loaded' || room.removalReason !== ''), () => room.conversationId, lastSeenId], ([canMark]) => {
    if (!canMark) return
    hasBeenRead = true
    scheduleMark()
  }, { immediate: true })
  watch(() => room.visible, (visible) => { if (!visible && timer) void markAsRead() }, { flush: 'sync' }) // sends the scheduled request at once
  useAppEvent('socket_open', () => { if (hasFailed) void markAsRead() })
  // Some messages have triggered no request. In a group, those that the user hasn't scrolled to are still unread. Elsewhere the server has
  // marked them itself, but their notifications and their count in the conversation list can remain.
  onScopeDispose(() => { if (hasBeenRead) void markAsRead() })
}
