import type { GroupMemberRow, GroupRecord } from '@/api/groups'
import type { World } from '.'
import { isMentioned, lastLogIdOf, plainText, unreadOf, WITHDRAWN } from './chats'
import type { AnsweredMessage, Chat, Conversation, Message } from './chats'
import type { Group, Member } from './groups'
import { publicRecord } from './people'

/** Responses with chats, messages and users. Many fields depend on the viewer. */

export const isGroup = (chat: Chat): chat is Group => 'profile' in chat

/** A user, with the viewer's own name for them. */
export function personRecord(world: World, viewer: number, uid: number) {
  const person = world.people.get(uid)
  const remark_name = world.contacts.find(contact => contact.uid === viewer && contact.contact_uid === uid)?.remark_name
  return person && { ...publicRecord(person), ...remark_name && { remark_name, display_name: remark_name } }
}

/** The same with a single name field. */
export function knownAs(world: World, viewer: number | undefined, uid: number) {
  const person = personRecord(world, viewer ?? 0, uid)
  return person && { uid, nickname: person.display_name ?? person.nickname, avatar: person.avatar }
}

export const memberRecord = (world: World, group: Group, viewer: number, member: Member): GroupMemberRow => ({
  id: member.uid,
  group_id: group.profile.group_id,
  user_id: member.uid,
  role: member.role,
  nickname: member.nickname || null,
  is_muted: member.is_muted,
  join_time: member.join_time,
  user: personRecord(world, viewer, member.uid),
})

function avatarsOf({ people }: World, { members }: Group) {
  const avatars: string[] = []
  for (const uid of members.keys()) {
    const avatar = people.get(uid)?.avatar
    if (avatar) avatars.push(avatar)
    if (avatars.length === 9) break
  }
  return avatars
}

/** Who may mention everybody at once. */
export const canMentionAll = ({ profile }: Group, { role }: Member) =>
  role === 'owner' || (role === 'admin' && profile.admin_can_at_all === 1)

export function groupRecord(world: World, group: Group, viewer?: number): GroupRecord {
  const member = group.members.get(viewer ?? 0)
  const removed = group.removed?.get(viewer ?? 0)
  return {
    ...group.profile,
    group_avatar_members: avatarsOf(world, group),
    is_member: member ? 1 : 0,
    can_at_all: member ? canMentionAll(group, member) : false,
    ...member && { member_info: placeOf(member) },
    ...removed && { member_info: { ...placeOf(removed), is_removed: 1 as const } },
  }
}

const placeOf = ({ role, nickname, group_remark, is_muted, join_time }: Member) => ({ role, nickname, group_remark, is_muted, join_time })

export function messageRecord(world: World, chat: Chat, message: Message, viewer: number) {
  const withdrawn = Number(message.msn_type) === WITHDRAWN && { plain_text: plainText(message) }
  return isGroup(chat)
    ? { ...groupMessage(world, chat, message, viewer), ...withdrawn }
    : { ...privateMessage(world, chat as Conversation, message, viewer), ...withdrawn }
}

function groupMessage(world: World, group: Group, message: Message, viewer: number) {
  const { uid, done_by, at_all, at_user_ids } = message
  const member = group.members.get(uid)
  return {
    ...message,
    chat_type: 'group',
    group_id: group.profile.group_id,
    is_sent: (done_by ?? uid) === viewer ? 1 : 0,
    at_me: uid !== viewer && (at_all || at_user_ids?.includes(viewer)) ? 1 : 0,
    user: personRecord(world, viewer, uid),
    member: member && { user_id: uid, role: member.role, group_nickname: member.nickname },
  }
}

function privateMessage(world: World, { service_user_id, mer_id, members }: Conversation, message: Message, viewer: number) {
  const { log_id, uid, staff, msn, msn_type, send_time } = message
  const common = { service_log_id: log_id, service_user_id, msn, msn_type, send_time, sender_uid: staff ?? uid }
  const [one, other] = members.keys()
  if (mer_id === undefined) {
    return { ...common, send_type: 0, uuid: uid === one ? other : one, user: personRecord(world, viewer, uid) }
  }
  const merchant = world.merchants.get(mer_id)!
  return {
    ...common,
    mer_id,
    uid: one,
    send_type: uid ? 0 : 1,
    user: personRecord(world, viewer, one!),
    ...!uid && { service: { nickname: merchant.mer_name, avatar: merchant.mer_avatar } },
  }
}

export function answeredRecord(world: World, group: Group, message: Message): AnsweredMessage {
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
    image: Number(msn_type) === 3 ? String(msn) : '',
    ...answeredCard(message),
  }
}

const cardNames: Record<number, [post_type: string, title: string]> = { 20: ['inquiry', '询价单'], 21: ['purchase', '求购信息'], 22: ['product', '商品单（现货）'] }

function answeredCard({ msn, msn_type }: Message) {
  const [post_type, title] = cardNames[Number(msn_type)] ?? []
  if (!post_type) return undefined
  const card = JSON.parse(String(msn)) as Record<string, string>
  const tag = card.market_category_name
  const summary = [['型号', card.market_product_name], ['数量', card.quantity]].flatMap(([label, value]) => value ? [{ label, value }] : [])
  return { post_type, post_id: card.post_id, plain_text: `[${tag}] ${title}`, supply_card: { ...card, title, tag, summary } }
}

/** Time of the last message. A new group counts from the day when the viewer joined. */
export const lastTimeOf = (chat: Chat, viewer: number) =>
  chat.messages.at(-1)?.send_time ?? (isGroup(chat) ? chat.members.get(viewer)?.join_time : undefined) ?? 0

export function conversationRecord(world: World, chat: Chat, viewer: number) {
  const last = chat.messages.at(-1)
  const common = {
    num: unreadOf(chat, viewer),
    last: last && messageRecord(world, chat, last, viewer),
    last_time: lastTimeOf(chat, viewer),
    last_log_id: lastLogIdOf(chat),
  }
  if (isGroup(chat)) {
    const { group_id, group_name, group_number, member_count, group_avatar } = chat.profile
    const { role, group_remark } = chat.members.get(viewer) ?? {}
    return {
      ...common,
      chat_type: 3,
      group_id,
      at_me: isMentioned(chat, viewer) ? 1 : 0,
      my_role: role,
      group_remark,
      group: { group_id, group_name, group_number, member_count, group_avatar, group_avatar_members: avatarsOf(world, chat) },
    }
  }
  const { service_user_id, mer_id, members } = chat as Conversation
  if (mer_id !== undefined) return { ...common, chat_type: 1, service_user_id, mer_id, merchant: world.merchants.get(mer_id) }
  const peer = [...members.keys()].find(uid => uid !== viewer)!
  return {
    ...common,
    chat_type: 2,
    service_user_id,
    uid: peer,
    uuid: peer,
    user: personRecord(world, viewer, peer),
    contact_tags: world.contacts.find(contact => contact.uid === viewer && contact.contact_uid === peer)?.tags ?? [],
  }
}
