import { HttpClient } from '@/session/request'
import { ifKnown } from './parameters'
import type { Fields, Id } from './parameters'

export const getGroupHistory = (groupId: Id, page = 1, limit = 20) =>
  HttpClient.get('chat/group/message/list', { group_id: groupId, page, limit })

/** What one member wrote. */
export const getMemberMessages = (groupId: Id, userId: Id, page = 1, limit = 20) =>
  HttpClient.get('chat/group/message/list', { group_id: groupId, user_id: userId, page, limit })

export const getGroupManageMessages = (query: Fields = {}) => HttpClient.get('chat/group/message/manage/list', query)

/** Deletes the given messages of one member, or with `selectAll` everything that the member wrote. */
export const deleteChatMessages = (groupId: Id, userId: Id, selectAll: 0 | 1 = 0, logIds: Id[] = []) =>
  HttpClient.post('chat/group/message/delete', {
    group_id: groupId,
    user_id: userId,
    select_all: selectAll,
    log_ids: selectAll ? undefined : logIds,
  })

export const deleteGroupMessagesByIds = (groupId: Id, logIds: Id[] = []) =>
  HttpClient.post('chat/group/message/batch-delete', { group_id: groupId, log_ids: logIds })

/** Searches groups, members, messages and contacts at once. */
export const searchChatRecords = (keyword = '', limit = 50) => HttpClient.get('chat/group/search', { keyword, limit })

/** Searches the messages of one group, or of all. */
export const searchGroupMessages = (keyword = '', groupId?: Id | null) =>
  HttpClient.get('chat/group/search/messages', { keyword, group_id: ifKnown(groupId) })

/** Reports a group or a person to the platform. */
export const submitChatReport = (report: Fields) => HttpClient.post('chat/report', report)
