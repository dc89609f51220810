import { createGroupNotice, deleteGroupNotice, getGroupNotice } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { createDeletion } from '@/session/deletion'
import { createOperation } from '@/session/operation'
import { readGroupNotice } from './notice'

const fetchNotice = async (groupId: Id) => readGroupNotice((await getGroupNotice(groupId)).data)

/** For a group that has none. */
export const publishing = createOperation('group_notice', {
  send: async (notice: Parameters<typeof createGroupNotice>[0]) => Boolean(await createGroupNotice(notice)),
  find: async ({ group_id, content }) => (await fetchNotice(group_id))?.text === content || undefined,
  about: ({ group_id }) => group_id,
  where: '群公告',
  another: () => '刚才的公告已经发布，要换成现在的内容吗？',
})

export const deletion = createDeletion('group_notice_deletion', {
  remove: ({ noticeId }: { groupId: Id, noticeId: Id }) => deleteGroupNotice(noticeId),
  isGone: async ({ groupId, noticeId }) => String((await fetchNotice(groupId))?.id) !== String(noticeId),
})
