import { delService, serviceList } from '@/api/chats'
import type { ConversationRecord } from '@/api/chats'
import { areRemoved } from '@/api/createRemoval'
import { readNotice } from '@/api/notices'
import { buildChatSessionKey, getGroupId } from '@/domain/messages/chat'
import { markRowAsRead } from '@/domain/messages/conversationRow'
import type { ChatSessionRow } from '@/domain/messages/conversationRow'
import { openChat } from '@/domain/messages/openChat'
import { toast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { sendWithRetry } from '@/screen/optimisticToggle'
import { useTask } from '@/screen/useTask'
import { withReadBack } from '@/session/lostReply'
import type { Conversations } from './useConversations'

/** The actions on a conversation in the list. */
export function useConversationActions({ removeRows, removeGroup }: Conversations) {
  const markAsRead = useTask(
    async (row: ChatSessionRow) => {
      const { chat, service_user_id } = row
      const groupId = getGroupId(row.chat)
      if (!groupId && !service_user_id) return toast(row.group ? '无法标记，缺少群组ID' : '无法标记，缺少必要参数')
      // Action 6 marks a group as read, and action 5 another conversation.
      await sendWithRetry(() =>
        groupId
          ? readNotice(0, { action: 6, group_id: groupId })
          : readNotice(0, { action: 5, service_user_id: service_user_id! }),
      )
      if (chat) void pushFacade.clearConversationNotification(chat)
      markRowAsRead(row)
      void noticeCountRefresher.refreshAfterRead()
    },
    '操作失败',
    { key: ({ sessionKey }) => `read chat ${sessionKey}` },
  )

  const remove = useTask(
    async (row: ChatSessionRow) => {
      const { service_user_id } = row
      const groupId = getGroupId(row.chat)
      if (!groupId && !service_user_id) return toast(row.group ? '无法删除，缺少群组ID' : '无法删除，缺少必要参数')
      const isSameConversation = (item: ConversationRecord) => buildChatSessionKey(item) === row.sessionKey
      const request = groupId ? delService(groupId, { chat_type: 3 }) : delService(service_user_id!) // 3: group
      // After a lost reply, `null` means that the conversation is removed, without details, and `undefined` that it
      // still exists.
      const { data } = await withReadBack(request, async () =>
        (await areRemoved(serviceList, isSameConversation)) ? null : undefined,
      )
      // `removeGroup` keeps a group that has received another message since it was deleted.
      if (groupId && data?.deleted_last_log_id !== undefined) removeGroup({ ...data, group_id: groupId })
      else removeRows(other => other.sessionKey === row.sessionKey)
      void noticeCountRefresher.refreshAfterRead()
      toast('删除成功', 'success')
    },
    '删除失败',
    { key: ({ sessionKey }) => `delete chat ${sessionKey}` },
  )

  function open(row: ChatSessionRow) {
    const { chat, group, service_user_id } = row
    if (!chat) return toast('会话参数缺失')
    if (group) row.atMe = false
    // Chats with merchants and customers get their title from the server.
    void openChat(chat, group ?? { service_user_id, chatTitle: chat.kind === 'private' ? row.name : null })
  }

  /** Opens the group's join requests. */
  function openJoinRequests(row: ChatSessionRow) {
    const groupId = getGroupId(row.chat)
    if (!groupId) return toast('群组信息不存在')
    void openPage('/pages/chat/group_chat/group_apply_list', { groupId })
  }

  return { markAsRead, remove, open, openJoinRequests }
}
