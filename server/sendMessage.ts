import type { FrameCall } from './routes'
import type { World } from './world'
import { markRead } from './world/chats'
import type { Chat, Conversation, Message } from './world/chats'
import { conversationRecord, isGroup, messageRecord } from './world/records'

export type SendContext = Pick<FrameCall, 'world' | 'send'>

/** Users who see a conversation: its members, and the merchant's customer service agents. */
export function getRecipientIds({ merchants }: World, chat: Chat) {
  const { mer_id } = chat as Conversation // groups and private chats have no merchant
  const agentIds = mer_id === undefined ? [] : (merchants.get(mer_id)?.staff ?? [])
  return [...chat.members.keys(), ...agentIds]
}

/**
 * Saves a message and sends it to all users who see the chat, including its author. The frames have the given `type`.
 */
export function sendMessage(
  { world, send }: SendContext,
  type: string,
  chat: Chat,
  draft: Omit<Message, 'log_id' | 'send_time'>,
) {
  const message = world.addMessage(chat, draft)
  // Users who have the chat open read the message at once.
  for (const openChat of world.openChats.values()) if (openChat.chat === chat) markRead(chat, openChat.uid)
  for (const uid of getRecipientIds(world, chat)) {
    // Getters, because groups have hundreds of members: `send` reads them only for connected users.
    send(uid, {
      type,
      get data() {
        return { ...messageRecord(world, chat, message, uid), ...groupFields(chat, uid) }
      },
    })
  }
  sendListUpdate({ world, send }, chat)
  return message
}

/** The group's fields, which banners need for chats that aren't open. */
function groupFields(chat: Chat, uid: number) {
  if (!isGroup(chat)) return {}
  const { group_id, group_name, group_number, group_avatar, member_count } = chat.profile
  return {
    group: {
      group_id,
      group_name,
      group_number,
      group_avatar,
      member_count,
      group_remark: chat.members.get(uid)?.group_remark,
    },
  }
}

/** Updates the conversation and the unread counts in the members' lists. */
export function sendListUpdate({ world, send }: SendContext, chat: Chat, uids: Iterable<number> = chat.members.keys()) {
  for (const uid of uids) {
    send(uid, {
      type: isGroup(chat) ? 'group_chat_list' : 'chat_list',
      get data() {
        return { item: conversationRecord(world, chat, uid) }
      },
    })
    send(uid, { type: 'chat_unread' })
  }
}

/** Adds a system message to a group. */
export const sendSystemMessage = (
  context: SendContext & Partial<Pick<FrameCall, 'user'>>,
  chat: Chat,
  msn: string,
  fields: Partial<Message> = {},
) =>
  sendMessage(context, 'group_chat', chat, {
    uid: 0,
    msn,
    msn_type: 1 /* text */,
    is_system: 1,
    done_by: context.user?.uid,
    ...fields,
  })
