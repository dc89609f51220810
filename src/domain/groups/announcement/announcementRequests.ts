import { createGroupNotice, deleteGroupNotice, getGroupNotice, updateGroupNotice } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { createDeletion } from '@/session/deletion'
import { withReadBack } from '@/session/lostReply'
import { readAnnouncement } from './announcement'

export const fetchAnnouncement = async (groupId: Id) => readAnnouncement((await getGroupNotice(groupId)).data)

/** Changes the group's announcement. Without a `notice_id`, creates one. */
export function saveAnnouncement(group_id: Id, content: string, notice_id?: Id) {
  const request = notice_id ? updateGroupNotice({ notice_id, content }) : createGroupNotice({ group_id, content })
  // Undefined: not saved.
  return withReadBack(request, async () => (await fetchAnnouncement(group_id))?.text === content)
}

export const announcementDeletion = createDeletion('group_notice_deletion', {
  remove: ({ noticeId }: { groupId: Id; noticeId: Id }) => deleteGroupNotice(noticeId),
  isGone: async ({ groupId, noticeId }) => String((await fetchAnnouncement(groupId))?.id) !== String(noticeId),
})
