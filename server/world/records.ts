/*
 * Builds what a viewer gets to see of users, groups, messages and conversations. `personRecord` is
 * the base, as it puts the viewer's remark into the records of members, messages and private
 * chats. `messageRecord` chooses between the group and the private form, and `conversationRecord`
 * uses it for the last message before it adds the fields of the chat's own kind. Optional parts
 * are spread in conditionally, so a missing part leaves no key, and a later spread replaces
 * earlier fields of the same name.
 */
import type { GroupMemberRow, GroupRecord } from '@/api/groups'
import type { World } from '.'
import { isMentioned, getLastLogId, plainText, countUnread, WITHDRAWN } from './chats'
import type { QuotedMessage, Chat, Conversation, Message } from './chats'
import type { Group, Member } from './groups'
import { publicRecord } from './people'

// These functions convert stored chats, messages and users to the server's records. Many fields depend on the viewer.

export const isGroup = (chat: Chat): chat is Group => 'profile' in chat

/** A user, with the viewer's own name for them. */
export function personRecord(world: World, viewerId: number, uid: number) {
  const person = world.people.get(uid)
  const remark_name = world.contacts.find(
    contact => contact.uid === viewerId && contact.contact_uid === uid,
  )?.remark_name
  // Undefined for an unknown user. An empty remark adds neither field, so `shortPersonRecord`
  // falls back to the nickname.
  return person && { ...publicRecord(person), ...(remark_name && { remark_name, display_name: remark_name }) }
}

/** Only id, name and avatar. The name is the viewer's own one for the user, if there is one. */
export function shortPersonRecord(world: World, viewerId: number | undefined, uid: number) {
  const person = personRecord(world, viewerId ?? 0, uid)
  return person && { uid, nickname: person.display_name ?? person.nickname, avatar: person.avatar }
}

/**
 * `nickname` is the member's name within the group, and null if empty. The viewer's own remark is
 * found under `user` instead.
 */
export const memberRecord = (world: World, group: Group, viewerId: number, member: Member): GroupMemberRow => ({
  id: member.uid,
  group_id: group.profile.group_id,
  user_id: member.uid,
  role: member.role,
  nickname: member.nickname || null,
  is_muted: member.is_muted,
  join_time: member.join_time,
  user: personRecord(world, viewerId, member.uid),
})

/** The app draws a group's picture from the avatars of up to 9 members. */
function avatarsOf({ people }: World, { members }: Group) {
  const avatars: string[] = []
  for (const uid of members.keys()) {
    const avatar = people.get(uid)?.avatar
    // Members without a picture don't use up a place: if 2 of the first 9 have none, the loop goes
    // on to later members.
    if (avatar) avatars.push(avatar)
    if (avatars.length === 9) break
  }
  return avatars
}

/** Whether the member can mention all members at once. */
export const canMentionAll = ({ profile }: Group, { role }: Member) =>
  role === 'owner' || (role === 'admin' && profile.admin_can_at_all === 1)

/**
 * A viewer who was removed still gets `member_info`, marked with `is_removed`, while `is_member`
 * is 0. Without a `viewerId`, the lookup uses 0.
 */
export function groupRecord(world: World, group: Group, viewerId?: number): GroupRecord {
  const member = group.members.get(viewerId ?? 0)
  const removedMember = group.removed?.get(viewerId ?? 0)
  return {
    ...group.profile,
    group_avatar_members: avatarsOf(world, group),
    is_member: member ? 1 : 0,
    can_at_all: member ? canMentionAll(group, member) : false,
    ...(member && { member_info: memberFields(member) }),
    ...(removedMember && { member_info: { ...memberFields(removedMember), is_removed: 1 as const } }),
  }
}

const memberFields = ({ role, nickname, group_remark, is_muted, join_time }: Member) => ({
  role,
  nickname,
  group_remark,
  is_muted,
  join_time,
})

export function messageRecord(world: World, chat: Chat, message: Message, viewerId: number) {
  // The `msn` of a withdrawal is empty, or the withdrawn message's id.
  const withdrawalFields = Number(message.msn_type) === WITHDRAWN && { plain_text: plainText(message) }
  // The withdrawal fields come last so that their `plain_text` wins over one from the message.
  return isGroup(chat)
    ? { ...groupMessage(world, chat, message, viewerId), ...withdrawalFields }
    : { ...privateMessage(world, chat as Conversation, message, viewerId), ...withdrawalFields }
}

function groupMessage(world: World, group: Group, message: Message, viewerId: number) {
  const { uid, done_by, at_all, at_user_ids } = message
  // Undefined once the sender is no longer in the group. The record then lacks the role, but
  // `user` is still looked up in the world.
  const member = group.members.get(uid)
  return {
    ...message,
    chat_type: 'group',
    group_id: group.profile.group_id,
    is_sent: (done_by ?? uid) === viewerId ? 1 : 0, // `done_by`: who has caused a system message
    at_me: uid !== viewerId && (at_all || at_user_ids?.includes(viewerId)) ? 1 : 0,
    user: personRecord(world, viewerId, uid),
    member: member && { user_id: uid, role: member.role, group_nickname: member.nickname },
  }
}

function privateMessage(
  world: World,
  { service_user_id, mer_id, members }: Conversation,
  message: Message,
  viewerId: number,
) {
  const { log_id, uid, staff, msn, msn_type, send_time } = message
  // `staff`: the customer service agent, whose messages have the `uid` 0.
  const commonFields = { service_log_id: log_id, service_user_id, msn, msn_type, send_time, sender_uid: staff ?? uid }
  // Relies on the insertion order of the map: in a chat with a merchant, the customer has to be
  // the first member.
  const [firstUid, secondUid] = members.keys()
  if (mer_id === undefined) {
    // Between two users, the recipient is whichever member didn't write the message.
    const recipientId = uid === firstUid ? secondUid : firstUid
    return { ...commonFields, send_type: 0, uuid: recipientId, user: personRecord(world, viewerId, uid) }
  }
  const merchant = world.merchants.get(mer_id)!
  // `uid` and `user` describe the customer even if an agent wrote the message. For example, agent
  // 7 answers customer 1001: the stored `uid` is 0 and `staff` is 7, so `sender_uid` is 7, `uid`
  // is 1001, `send_type` is 1, and `service` shows the merchant's name and avatar.
  return {
    ...commonFields,
    mer_id,
    uid: firstUid, // the customer
    send_type: uid ? 0 : 1, // 1: by customer service
    user: personRecord(world, viewerId, firstUid!),
    ...(!uid && { service: { nickname: merchant.mer_name, avatar: merchant.mer_avatar } }),
  }
}

/**
 * Has no viewer, so private remarks don't appear. The name in the group comes first, then the
 * user's nickname, then an empty string. The fields of a card come last and replace `plain_text`.
 */
export function quotedMessageRecord(world: World, group: Group, message: Message): QuotedMessage {
  const { log_id, uid, msn, msn_type } = message
  const person = world.people.get(uid)
  return {
    log_id,
    user_id: uid,
    sender_nickname: group.members.get(uid)?.nickname || person?.nickname || '',
    sender_avatar: person?.avatar ?? '',
    msn_type: Number(msn_type),
    content: msn,
    plain_text: plainText(message),
    image: Number(msn_type) === 3 ? String(msn) : '', // 3: a picture, whose content is its URL
    ...quotedCardFields(message),
  }
}

/** Legacy cards, by message type. */
const cardNames: Record<number, [post_type: string, title: string]> = {
  20: ['inquiry', '询价单'],
  21: ['purchase', '求购信息'],
  22: ['product', '商品单（现货）'],
}

function quotedCardFields({ msn, msn_type }: Message) {
  const [post_type, title] = cardNames[Number(msn_type)] ?? []
  if (!post_type) return undefined
  // Parsed only after the type is known to be a card, since the content of other messages needn't
  // be JSON.
  const card = JSON.parse(String(msn)) as Record<string, string>
  const tag = card.market_category_name
  // Leaves out rows without a value. A card of type 20 with the category 显卡 gets the text `[显卡]
  // 询价单`.
  const summary = [
    ['型号', card.market_product_name],
    ['数量', card.quantity],
  ].flatMap(([label, value]) => (value ? [{ label, value }] : []))
  return {
    post_type,
    post_id: card.post_id,
    plain_text: `[${tag}] ${title}`,
    supply_card: { ...card, title, tag, summary },
  }
}

/** Time of the last message. In a group without messages, the time when the viewer joined. */
export const getLastTime = (chat: Chat, viewerId: number) =>
  chat.messages.at(-1)?.send_time ?? (isGroup(chat) ? chat.members.get(viewerId)?.join_time : undefined) ?? 0

export function conversationRecord(world: World, chat: Chat, viewerId: number) {
  // Undefined in an empty chat. `last` is then undefined too, and `getLastTime` supplies the
  // fallback.
  const lastMessage = chat.messages.at(-1)
  const commonFields = {
    num: countUnread(chat, viewerId),
    last: lastMessage && messageRecord(world, chat, lastMessage, viewerId),
    last_time: getLastTime(chat, viewerId),
    last_log_id: getLastLogId(chat),
  }
  if (isGroup(chat)) {
    const { group_id, group_name, group_number, member_count, group_avatar } = chat.profile
    // The empty object covers a viewer who isn't a member: role and remark are then undefined
    // instead of causing an error.
    const { role, group_remark } = chat.members.get(viewerId) ?? {}
    return {
      ...commonFields,
      chat_type: 3,
      group_id,
      at_me: isMentioned(chat, viewerId) ? 1 : 0,
      my_role: role,
      group_remark,
      group: {
        group_id,
        group_name,
        group_number,
        member_count,
        group_avatar,
        group_avatar_members: avatarsOf(world, chat),
      },
    }
  }
  const { service_user_id, mer_id, members } = chat as Conversation
  // Only chats with a merchant have a `mer_id`. They return here, so the code below can count on a
  // chat between two users.
  if (mer_id !== undefined)
    return { ...commonFields, chat_type: 1, service_user_id, mer_id, merchant: world.merchants.get(mer_id) }
  // The peer depends on who looks: each of the two users sees the other one, with their own remark
  // and tags.
  const peerId = [...members.keys()].find(uid => uid !== viewerId)!
  return {
    ...commonFields,
    chat_type: 2,
    service_user_id,
    uid: peerId,
    uuid: peerId, // a second name for the same id
    user: personRecord(world, viewerId, peerId),
    contact_tags:
      world.contacts.find(contact => contact.uid === viewerId && contact.contact_uid === peerId)?.tags ?? [],
  }
}
