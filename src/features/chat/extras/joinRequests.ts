import { mayInGroup } from '@/domain/groups/permissions'
import { useOpenJoinRequests } from '@/domain/groups/useOpenJoinRequests'
import { getGroupId } from '@/domain/messages/chat'
import { openPage } from '@/platform/pages'
import { defineExtra } from '../extra'

/**
 * Leads owners and admins from a system message such as 徐朗申请加入群聊 to the request, until somebody has decided it.
 */
export default defineExtra({
  in: ['group'],

  setup({ room, addActions }) {
    const needsRequests = () =>
      mayInGroup(room.group.role, 'reviewRequests') &&
      room.timeline.entries.some(({ event }) => event === 'group_join_apply')
    const isOpen = useOpenJoinRequests(() => (needsRequests() ? getGroupId(room.chat) : 0))
    addActions({
      // Somebody who was refused can apply again: then only the newest of these messages is about an open request.
      isJoinRequestOpen: ({ key, content }) =>
        isOpen(content) && room.timeline.entries.findLast(entry => entry.content === content)?.key === key,
      openJoinRequests: () => openPage('/pages/chat/group_chat/group_apply_list', { groupId: getGroupId(room.chat) }),
    })
  },
})
