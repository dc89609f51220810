import { deleteChatMessages, deleteGroupMessagesByIds, getGroupManageMessages, getMemberMessages } from '@/api/groupMessages'
import type { DeletedMessages } from '@/api/groupMessages'
import type { Id } from '@/api/parameters'
import { change } from '@/session/change'
import { readManagedMessages } from './managedMessage'
import type { ManagedMessage } from './managedMessage'

interface Deletion {
  groupId: Id
  ids: string[]
  /** With `isAll` everything that this member wrote goes, not only those. */
  userId?: Id
  isAll?: boolean
  /** By which the messages were found. */
  keyword?: string
}

const PAGE = 100

/** From the newest back to where they stood. What the member has written since doesn't count. */
async function areGone({ groupId, userId, isAll, ids, keyword = '' }: Deletion) {
  const [oldest, newest] = [Math.min(...ids.map(Number)), Math.max(...ids.map(Number))]
  const isLeft = ({ id, canDelete }: ManagedMessage) => isAll ? canDelete && Number(id) <= newest : ids.includes(id)
  for (let page = 1; ; page++) {
    const { data } = await (userId ? getMemberMessages(groupId, userId, page, PAGE) : getGroupManageMessages({ group_id: groupId, keyword, page, limit: PAGE }))
    const there = readManagedMessages(data.list)
    if (there.some(isLeft)) return false
    if (there.length < PAGE || there.some(({ id }) => Number(id) < oldest)) return true
  }
}

/** Answers the ids of what is gone, as far as the server tells them. */
export async function deleteMessages(deletion: Deletion) {
  const { groupId, userId, isAll, ids } = deletion
  const call = userId ? deleteChatMessages(groupId, userId, isAll ? 1 : 0, ids) : deleteGroupMessagesByIds(groupId, ids)
  const { data } = await change<DeletedMessages>(call, async () => await areGone(deletion) ? {} : undefined)
  return data?.deleted_log_ids?.length ? data.deleted_log_ids.map(String) : ids
}
