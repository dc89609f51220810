import { unknownGroup } from '@/domain/groups/group'
import type { Group } from '@/domain/groups/group'
import { parseGroupTags } from '@/domain/groups/tags'
import type { Chat } from '@/domain/messages/chat'
import { getChatFromQuery } from '@/domain/messages/openChat'
import { resolvePrivateChatSource } from '@/domain/messages/privateChatSource'
import type { PrivateChatSource } from '@/domain/messages/privateChatSource'

/** What the page's query says about the chat. */
export interface RoomOptions {
  chat: Chat
  /** From the query, until the group's record is loaded. */
  group: Group
  /** The other user's name from the query, until the record is loaded. */
  name: string
  /** The page from which a private chat was opened. */
  openedFrom?: PrivateChatSource
  /** Initial text of the composer. A link never sends a message by itself. */
  suggestedText: string
}

const toInteger = (text?: string) => Math.max(0, Number.parseInt(text ?? '', 10) || 0)

export const readRoomOptions = (query: Readonly<Record<string, string | undefined>>): RoomOptions => ({
  chat: getChatFromQuery(query),
  group: {
    ...unknownGroup,
    id: toInteger(query.groupId),
    number: query.groupNumber ?? '',
    name: query.groupName ?? '',
    remark: query.groupRemark ?? '',
    tags: parseGroupTags(query.tags),
    memberCount: toInteger(query.memberCount) || null,
  },
  name: query.chatTitle ?? '',
  openedFrom: resolvePrivateChatSource(query),
  suggestedText: query.autoSendText?.trim() ?? '',
})
