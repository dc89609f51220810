import { unknownGroup } from '@/domain/groups/group'
import type { Group } from '@/domain/groups/group'
import { parseGroupTags } from '@/domain/groups/tags'
import type { Chat } from '@/domain/messages/chat'
import { chatAt } from '@/domain/messages/openChat'
import { resolvePrivateChatSource } from '@/domain/messages/privateChatSource'
import type { PrivateChatSource } from '@/domain/messages/privateChatSource'

export interface RoomOptions {
  chat: Chat
  /** The server's number for a conversation that is no group; 0 when the address doesn't say. */
  conversationId: number
  /** As the address tells it, until its record is there. */
  group: Group
  /** How a person is called who is talked to, likewise. */
  name: string
  /** From where the person came to a private chat. */
  source?: PrivateChatSource
  /** Begins in the text field. An address never sends anything by itself. */
  draft: string
}

const toInteger = (text?: string) => Math.max(0, Number.parseInt(text ?? '', 10) || 0)

export const readRoomOptions = (query: Readonly<Record<string, string | undefined>>): RoomOptions => ({
  chat: chatAt(query),
  conversationId: toInteger(query.service_user_id),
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
  source: resolvePrivateChatSource(query),
  draft: query.autoSendText?.trim() ?? '',
})
