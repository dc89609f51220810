import { computed, onScopeDispose, watch } from 'vue'
import { readNotice } from '@/api/notices'
import type { ChatReadReceipt } from '@/domain/messages/readReceipt'
import { emitAppEvent, useAppEvent } from '@/platform/events'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { useAppStore } from '@/session/store'
import type { Room } from './room'

/** Milliseconds. Messages that arrive within this time are marked in one request. */
const MARK_EVERY = 1000

/** Marks messages as read on the server, in the conversation list and in the phone's notifications. */
export function useReadMarks(room: Room) {
  let isRunning = false
  let needsAnotherRun = false
  /** The last request failed. */
  let hasFailed = false
  let markedAt = -Infinity
  let timer: ReturnType<typeof setTimeout> | undefined

  const markSoon = () => { timer ??= setTimeout(mark, markedAt + MARK_EVERY - performance.now()) }

  /** Sends one request at a time. Calls during a request lead to one more after it. */
  async function mark() {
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
    await readNotice(0, isGroup ? { action: 6, group_id: id } : { action: 5, service_user_id: id })
    void noticeCountRefresher.refreshAfterRead()
    void pushFacade.clearConversationNotification(chat)
    const receipt: ChatReadReceipt = isGroup ? { isGroup: true, group_id: id } : { service_user_id: id }
    emitAppEvent('chat_read', receipt)
    emitAppEvent('refresh_unread_count')
  }

  /**
   * The newest message that the user has seen. In a group, only while the list shows its end; a private chat counts as
   * read while it is open.
   */
  const lastSeen = computed<number>((before = 0) => {
    const last = room.chat.kind === 'group' && room.following ? room.timeline.entries.findLast(({ id, own }) => id !== undefined && !own)?.id : 0
    return Math.max(before, last ?? 0)
  })

  let wasRead = false
  watch([() => room.visible && (room.history === 'loaded' || room.removal !== ''), () => room.conversationId, lastSeen], ([isRead]) => {
    if (!isRead) return
    wasRead = true
    markSoon()
  }, { immediate: true })
  watch(() => room.visible, (visible) => { if (!visible && timer) void mark() }, { flush: 'sync' })
  useAppEvent('socket_open', () => { if (hasFailed) void mark() })
  onScopeDispose(() => { if (wasRead) void mark() })
}
