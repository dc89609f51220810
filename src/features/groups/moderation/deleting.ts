import { deleteChatMessages, deleteGroupMessagesByIds, getGroupManageMessages, getMemberMessages } from '@/api/groupMessages'
import type { Id } from '@/api/parameters'
import { createOperation } from '@/session/operation'
import { readManagedMessages } from './managedMessage'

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

const fetchPage = ({ groupId, userId, keyword = '' }: Deletion, page: number) =>
  userId ? getMemberMessages(groupId, userId, page, PAGE) : getGroupManageMessages({ group_id: groupId, keyword, page, limit: PAGE })

/** Answers the ids of what is gone, as far as the server tells them. */
export const deleting = createOperation('group_messages', {
  async send({ groupId, userId, isAll, ids }: Deletion) {
    if (userId) await deleteChatMessages(groupId, userId, isAll ? 1 : 0, ids)
    const deleted = userId ? [] : (await deleteGroupMessagesByIds(groupId, ids)).data?.deleted_log_ids ?? []
    return deleted.length ? deleted.map(String) : ids
  },
  /** From the newest back to where they stood. */
  async find(deletion) {
    const { ids } = deletion
    const oldest = Math.min(...ids.map(Number))
    for (let page = 1; ; page++) {
      const left = readManagedMessages((await fetchPage(deletion, page)).data.list).map(({ id }) => id)
      if (left.some(id => ids.includes(id))) return undefined
      if (left.length < PAGE || left.some(id => Number(id) < oldest)) return ids
    }
  },
  about: JSON.stringify,
})
