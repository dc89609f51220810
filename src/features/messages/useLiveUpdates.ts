import { onScopeDispose } from 'vue'
import type { MemberRemoval } from '@/api/frames'
import { handleGroupRemarkUpdated, isOfGroup } from '@/domain/messages/conversationRow'
import { applyChatReadReceipt } from '@/domain/messages/readReceipt'
import { isRemovalOf } from '@/domain/messages/removal'
import { onAppEvent, useAppEvent } from '@/platform/events'
import { whilePageShows } from '@/platform/pages'
import { consumeChatListUpdates, removeChatListUpdate } from '@/realtime/chatListUpdates'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { useAppStore } from '@/session/store'
import type { Conversations } from './useConversations'

/** Milliseconds after a message in which its conversation should arrive, too. */
const REFRESH_DELAY = 300

/** Keeps the conversations up to date. While another page is visible, updates are only collected. */
export function useLiveUpdates({ rows, take, drop, dropGroup, refresh }: Conversations) {
  const store = useAppStore()
  let asks: ReturnType<typeof setTimeout> | undefined
  const stopAsking = () => {
    clearTimeout(asks)
    asks = undefined
  }
  onScopeDispose(stopAsking)

  function leaveGroup(removal: MemberRemoval) {
    if (isRemovalOf(removal, store.uid)) drop(isOfGroup(removal.group_id ?? 0))
  }

  /** The server sends the changed conversation after each message. If it doesn't, the list is reloaded. */
  const askSoon = () => { asks ??= setTimeout(() => { stopAsking(); void refresh() }, REFRESH_DELAY) }

  /**
   * New unread counts follow a changed conversation. Without one, a conversation was read or deleted on another device.
   */
  let isExpected = false
  function hearCounts() {
    if (!isExpected) askSoon()
    isExpected = false
  }

  const catchUp = () => consumeChatListUpdates().forEach(take)

  /**
   * For events that also arrive while another page is visible: first applies the collected updates, which are older.
   */
  const afterCatchUp = <Payload>(handle: (payload: Payload) => void) => (payload: Payload) => {
    catchUp()
    handle(payload)
  }

  whilePageShows(() => {
    catchUp()
    const stops = [
      onAppEvent('chat_list', (update) => {
        stopAsking()
        isExpected = true
        removeChatListUpdate(update)
        take(update)
      }),
      onAppEvent('chat_unread', hearCounts),
      onAppEvent('chat', askSoon),
      onAppEvent('back_chat', askSoon),
      onAppEvent('socket_open', refresh), // updates may have been missed while the socket was disconnected
      onAppEvent('frame_skipped', refresh),
    ]
    return () => { for (const stop of stops) stop() }
  })

  useAppEvent('chat_read', afterCatchUp(receipt => applyChatReadReceipt(rows.value, receipt)))
  useAppEvent('group_member_removed', afterCatchUp(leaveGroup))
  useAppEvent('group_chat_list_delete', afterCatchUp(dropGroup))
  useAppEvent('groupRemarkUpdated', afterCatchUp(update => handleGroupRemarkUpdated(rows.value, update)))
  useAppEvent('contactRemarkNameUpdated', ({ uid, display_name }) => {
    const row = rows.value.find(({ chat }) => chat?.kind === 'private' && String(chat.uuid) === String(uid))
    if (row && display_name) row.name = display_name
  })
  useAppEvent('refresh_unread_count', () => noticeCountRefresher.refreshAfterRead())
}
