import { onScopeDispose } from 'vue'
import type { MemberRemoval } from '@/api/frames'
import { belongsToGroup, handleGroupRemarkUpdated } from '@/domain/messages/conversationRow'
import { applyChatReadReceipt } from '@/domain/messages/readReceipt'
import { isRemovalOf } from '@/domain/messages/removal'
import { onAppEvent, useAppEvent } from '@/platform/events'
import { whilePageShows } from '@/platform/pages'
import { consumeChatListUpdates, removeChatListUpdate } from '@/realtime/chatListUpdates'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { useAppStore } from '@/session/store'
import type { Conversations } from './useConversations'

/** Milliseconds to wait for the changed conversation after a message. */
const REFRESH_DELAY = 300
/**
 * Milliseconds. Within this time, the server sends the unread counts after the user has read a conversation on this
 * phone.
 */
const OWN_READ_DURATION = 1000

/** Keeps the conversations up to date. While another page is visible, updates are only collected. */
export function useLiveUpdates({ rows, applyUpdate, removeRows, removeGroup, refresh }: Conversations) {
  const store = useAppStore()
  let refreshTimer: ReturnType<typeof setTimeout> | undefined
  /** The refresh is for a message, and not only for changed unread counts. */
  let hasNewMessage = false
  /** When the user last read a conversation on this phone. */
  let readAt = -Infinity
  const cancelRefresh = () => {
    clearTimeout(refreshTimer)
    refreshTimer = undefined
    hasNewMessage = false
  }
  onScopeDispose(cancelRefresh)

  function handleRemoval(removal: MemberRemoval) {
    if (isRemovalOf(removal, store.uid)) removeRows(belongsToGroup(removal.group_id ?? 0))
    else if (!removal.user_ids.length) void refresh()
  }

  function scheduleRefresh() {
    refreshTimer ??= setTimeout(() => {
      // After the user has read a conversation on this phone, the list knows the new unread counts already.
      const isNeeded = hasNewMessage || performance.now() - readAt > OWN_READ_DURATION
      cancelRefresh()
      if (isNeeded) void refresh()
    }, REFRESH_DELAY)
  }

  /** The server sends the changed conversation after each message. If it doesn't, the list is reloaded. */
  function handleMessage() {
    hasNewMessage = true
    scheduleRefresh()
  }

  /** The latest event was a changed conversation. The unread counts that follow it bring nothing new. */
  let hasJustUpdated = false

  /**
   * The server sends unread counts after each changed conversation. When they arrive alone, a conversation was read or
   * deleted on another device, and the list is reloaded.
   */
  function handleUnreadCounts() {
    if (!hasJustUpdated) scheduleRefresh()
    hasJustUpdated = false
  }

  const applyCollectedUpdates = () => consumeChatListUpdates().forEach(applyUpdate)

  /**
   * For events that also arrive while another page is visible: first applies the collected updates, which are older.
   */
  const withCollectedUpdates =
    <Payload>(handle: (payload: Payload) => void) =>
    (payload: Payload) => {
      applyCollectedUpdates()
      handle(payload)
    }

  whilePageShows(() => {
    applyCollectedUpdates()
    const unsubscribes = [
      onAppEvent('chat_list', update => {
        cancelRefresh()
        hasJustUpdated = true
        removeChatListUpdate(update) // each update is collected, even while this page is visible
        applyUpdate(update)
      }),
      onAppEvent('chat_unread', handleUnreadCounts),
      onAppEvent('chat', handleMessage),
      onAppEvent('back_chat', handleMessage), // brings a message, like `chat`
      onAppEvent('socket_open', refresh), // updates may have been missed while the socket was disconnected
      onAppEvent('frame_skipped', refresh), // a frame was too long to read, and may have been an update
    ]
    return () => {
      for (const unsubscribe of unsubscribes) unsubscribe()
    }
  })

  useAppEvent(
    'chat_read',
    withCollectedUpdates(receipt => {
      readAt = performance.now()
      if (!applyChatReadReceipt(rows.value, receipt)) void refresh()
    }),
  )
  useAppEvent('group_member_removed', withCollectedUpdates(handleRemoval))
  useAppEvent('group_chat_list_delete', withCollectedUpdates(removeGroup))
  useAppEvent(
    'groupRemarkUpdated',
    withCollectedUpdates(update => handleGroupRemarkUpdated(rows.value, update)),
  )
  useAppEvent(
    'contactRemarkNameUpdated',
    withCollectedUpdates(({ uid, display_name }) => {
      const row = rows.value.find(({ chat }) => chat?.kind === 'private' && String(chat.uuid) === String(uid))
      if (row && display_name) row.name = display_name
    }),
  )
  useAppEvent('refresh_unread_count', () => noticeCountRefresher.refreshAfterRead())
}
