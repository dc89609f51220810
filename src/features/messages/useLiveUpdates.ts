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

/** So long after a message its conversation should have come too. */
const PATIENCE = 300

/** Keeps the rows as they are on the server. While another page is in sight, changes wait and cost nothing. */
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

  /** Each message is followed by its conversation. Where that doesn't come, the list has to be asked for. */
  const askSoon = () => { asks ??= setTimeout(() => { stopAsking(); void refresh() }, PATIENCE) }

  /** New counts follow a conversation that has changed. When they come alone, it was read or deleted on another phone. */
  let isExpected = false
  function hearCounts() {
    if (!isExpected) askSoon()
    isExpected = false
  }

  const catchUp = () => consumeChatListUpdates().forEach(take)

  /** For news that may come while another page is in sight: what waits is older than they are. */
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
      onAppEvent('socket_open', refresh), // the line was broken, or is new: something may have been missed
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
