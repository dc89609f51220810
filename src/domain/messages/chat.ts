import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstPresent, firstSet, isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getGroupMemberCount } from '@/domain/groups/memberCount'
import type { ChatSessionTab } from './targetTab'

/**
 * Who talks with whom. The ids are called as the server calls them, because they go into every frame:
 * a group, another person, a merchant's service, or a customer whom the person serves for a merchant.
 * Merchant 0 is the company itself; a group of which only the public number is known has the id 0.
 */
export type Chat =
  | { kind: 'group', group_id: number }
  | { kind: 'private', uuid: Id }
  | { kind: 'service', mer_id: Id }
  | { kind: 'customer', uid: Id, mer_id: Id }

/** One text for one chat. The phone keeps drafts under it. */
export const keyOf = (chat: Chat) => JSON.stringify(Object.values(chat).map(String))

/** 0 for what is no group, and for one whose number isn't known yet. */
export const groupIdOf = (chat?: Chat) => chat?.kind === 'group' ? chat.group_id : 0

export const isSameChat = (one: Chat | undefined, other: Chat) => one !== undefined && keyOf(one) === keyOf(other)

/** 0, "0" and an empty text name nobody. */
const idsIn = (record: unknown, ...names: string[]) =>
  valuesOf(record, ...names).filter((id): id is Id => firstSet(id) !== undefined && id !== '0')

/**
 * The chat that a record belongs to, as `me` sees it: a conversation of the server's list, or a message, whoever
 * wrote it. Nothing when the record names nobody.
 */
export function readChat(record: Fields, me: Id | null): Chat | undefined {
  if (isGroupConversation(record)) return { kind: 'group', group_id: Number(getChatListGroupId(record)) || 0 }

  // Between two people `uuid` names who gets a message; with a merchant, `uid` names the customer.
  const isOther = (id: Id) => String(id) !== String(me)
  const addressees = idsIn(record, 'uuid', 'to_uuid', 'target_uuid')
  const people = [...idsIn(record, 'uid', 'user_id'), ...idsIn(record.user, 'uid')]
  const mer_id = valuesOf(record, 'mer_id').find(id => id != null) as Id | undefined
  function isPrivate() {
    const type = firstPresent(record.chat_type) // only the list tells it
    if (type !== undefined) return Number(type) === 2
    return addressees.length ? !Number(mer_id) : mer_id === undefined && people.some(isOther)
  }
  if (isPrivate()) {
    const uuid = [...addressees, ...idsIn(record, 'sender_uid'), ...people].find(isOther)
    return uuid === undefined ? undefined : { kind: 'private', uuid }
  }
  const [customer] = people
  if (customer !== undefined && isOther(customer)) return { kind: 'customer', uid: customer, mer_id: mer_id || 0 }
  return mer_id === undefined && customer === undefined ? undefined : { kind: 'service', mer_id: mer_id || 0 }
}

/** What a record tells of its group, with the names that the room's address has for it. */
export interface KnownGroup {
  groupNumber: string
  groupName: string
  /** What the person calls the group. */
  groupRemark: string
  memberCount: number | null
}

/** The person's own place in a record's group. */
export const ownMembership = (record: Fields) =>
  [...valuesOf(record, 'member_info'), ...valuesOf(record.group, 'member_info')].find(isRecord)

/** From a conversation of the list, or from a message. */
export function readKnownGroup(record: Fields): KnownGroup {
  const { group } = record
  const told = (name: string, ...records: unknown[]) => [record, group, ...records].flatMap(one => valuesOf(one, name))
  return {
    groupNumber: firstNonEmptyText(...told('group_number')),
    groupName: firstNonEmptyText(...told('group_name'), ...valuesOf(group, 'name')),
    groupRemark: firstNonEmptyText(...told('group_remark', ownMembership(record))),
    memberCount: getGroupMemberCount(record),
  }
}

/** 0 when the record belongs to no group. */
export const getChatListGroupId = (record: unknown) => firstSet(
  ...valuesOf(record, 'group_id'),
  ...valuesOf(recordOf(record, 'group'), 'group_id', 'id'),
  ...valuesOf(recordOf(record, 'item'), 'group_id'),
  ...valuesOf(recordOf(recordOf(record, 'item'), 'group'), 'group_id', 'id'),
) ?? 0

/** How far the conversation has come: the number of its last message, 0 when that isn't told. */
export function getGroupChatListLastLogId(record: unknown) {
  const item = isRecord(record) && isRecord(record.item) ? record.item : record
  const id = Number(firstSet(
    ...valuesOf(item, 'last_log_id', 'log_id', 'service_log_id'),
    ...valuesOf(recordOf(item, 'last'), 'log_id', 'service_log_id'),
  ))
  return Number.isFinite(id) && id > 0 ? id : 0
}

const isGroupConversation = (record: Fields) =>
  Number(record.chat_type) === 3 || record.chat_type === 'group' || getChatListGroupId(record) !== 0

export function getConversationType(record: Fields): Exclude<ChatSessionTab, 'all'> {
  if (isGroupConversation(record)) return 'group'
  if (Number(record.chat_type) === 2) return 'private'
  return record.merchant || firstPresent(record.mer_id) !== undefined ? 'merchant' : 'private'
}

/** One text for one conversation, such as "group:15"; empty when the record doesn't tell. */
export function buildChatSessionKey(record: Fields) {
  if (isGroupConversation(record)) {
    const groupId = getChatListGroupId(record)
    return groupId ? `group:${groupId}` : ''
  }
  const service = firstSet(record.service_user_id)
  if (service) return `service:${service}`
  const peer = firstSet(record.uuid, record.to_uuid, record.target_uuid)
  if (peer) return `uuid:${peer}`
  const merchant = firstPresent(record.mer_id)
  const user = firstSet(...valuesOf(record, 'uid', 'user_id'), ...valuesOf(record.user, 'uid')) ?? 0
  return merchant === undefined ? '' : `mer:${merchant}:uid:${user}`
}
