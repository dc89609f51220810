import {
  deleteChatMessages,
  deleteGroupMessagesByIds,
  getGroupManageMessages,
  getMemberMessages,
} from '@/api/groupMessages'
import type { DeletedMessages } from '@/api/groupMessages'
import type { Id } from '@/api/parameters'
import { withReadBack } from '@/session/lostReply'
import { readManagedMessages } from './managedMessage'
import type { ManagedMessage } from './managedMessage'

interface Deletion {
  groupId: Id
  ids: string[]
  /** Set if all messages are by this member. */
  userId?: Id
  /** Deletes all messages of the member, not only those in `ids`. */
  isAll?: boolean
  /** The search text with which the messages were loaded. */
  keyword?: string
}

const PAGE_SIZE = 100

/**
 * After a lost reply: searches for the messages, from the newest page back to the oldest of them. With `isAll`, ignores
 * messages that the member has written since, and withdrawn ones, which stay in the list and can't be deleted.
 */
async function areDeleted({ groupId, userId, isAll, ids, keyword = '' }: Deletion) {
  const oldestId = Math.min(...ids.map(Number))
  const newestId = Math.max(...ids.map(Number))
  const isRemaining = ({ id, canDelete }: ManagedMessage) =>
    isAll ? canDelete && Number(id) <= newestId : ids.includes(id)
  for (let page = 1; ; page++) {
    const { data } = userId
      ? await getMemberMessages(groupId, userId, page, PAGE_SIZE)
      : await getGroupManageMessages({ group_id: groupId, keyword, page, limit: PAGE_SIZE })
    const messages = readManagedMessages(data.list)
    if (messages.some(isRemaining)) return false
    if (messages.length < PAGE_SIZE || messages.some(({ id }) => Number(id) < oldestId)) return true
  }
}

/** Returns the ids of the deleted messages, or all requested ones if the reply doesn't contain them. */
export async function deleteMessages(deletion: Deletion) {
  const { groupId, userId, isAll, ids } = deletion
  const call = userId ? deleteChatMessages(groupId, userId, isAll ? 1 : 0, ids) : deleteGroupMessagesByIds(groupId, ids)
  const { data } = await withReadBack<DeletedMessages>(call, async () =>
    (await areDeleted(deletion)) ? {} : undefined,
  )
  return data?.deleted_log_ids?.length ? data.deleted_log_ids.map(String) : ids
}
