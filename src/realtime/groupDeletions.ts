import type { ConversationRemoval } from '@/api/chats'
import type { ConversationUpdate } from '@/api/frames'
import { storage } from '@/platform/storage'
import { useAppStore } from '@/session/store'

/**
 * A group's conversation that the user has deleted stays hidden until there is a new message. So the phone stores, by
 * group id, the id of the last message before the deletion. Each user has their own entry.
 */
const getStorageKey = () => `group_chat_delete_tombstones:${useAppStore().uid || 'anonymous'}`

const loadDeletions = () => storage.getRecord(getStorageKey()) ?? {}

/**
 * Stores that the user has deleted a group's conversation. Returns the stored deletion, or nothing without a group or
 * with an invalid message id. A missing message id counts as 0.
 */
export function rememberGroupChatListDelete({ group_id: groupId, deleted_last_log_id }: Partial<ConversationRemoval>) {
  const lastLogId = Number(deleted_last_log_id || 0)
  if (!groupId || !Number.isFinite(lastLogId) || lastLogId < 0) return undefined
  const deletions = loadDeletions()
  const deletedLastLogId = Math.max(Number(deletions[groupId]) || 0, lastLogId)
  storage.set(getStorageKey(), { ...deletions, [groupId]: deletedLastLogId })
  return { groupId, deletedLastLogId }
}

/** Ends the deletion, so that the conversation is listed again. */
export function clearGroupChatListDelete(groupId: string | number) {
  const { [groupId]: deletedLastLogId, ...others } = loadDeletions()
  if (deletedLastLogId !== undefined) storage.set(getStorageKey(), others)
}

/** Whether a conversation may be listed. A newer message ends the deletion. */
export function shouldAcceptGroupChatListItem({ item }: ConversationUpdate) {
  const { group_id: groupId, last_log_id = 0 } = item ?? {}
  const deletedLastLogId = groupId && loadDeletions()[groupId]
  if (!groupId || deletedLastLogId === undefined) return true
  if (last_log_id <= Number(deletedLastLogId)) return false
  clearGroupChatListDelete(groupId)
  return true
}
