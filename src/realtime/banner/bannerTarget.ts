import { getChatListGroupId } from '@/domain/messages/conversation'
import { firstNonEmptyText, firstSet, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { groupNumberOf, senderOf } from './messagePeople'
import type { People } from './messagePeople'

/** The chat that a tap on the banner opens. */
export type ChatBannerTarget = {
  type: 'chat.group'
  group_id: number
  group_number: string
  group_name: string
  /** What the person calls the group. */
  group_remark: string
  member_count: number
} | {
  type: 'chat.private'
  /** The other person; "0" for a merchant's customer service. */
  uuid: string | number
  uid: string | number
  mer_id: number
  service_user_id: number
}

export const groupRemarkOf = (message: Fields, { group, membership }: People) =>
  firstNonEmptyText(...[message, group, membership].flatMap(record => valuesOf(record, 'group_remark')))

const numberUnder = (name: string, ...records: Fields[]) =>
  Number(firstSet(...records.flatMap(record => valuesOf(record, name)))) || 0

export const groupTarget = (message: Fields, people: People, title: string): ChatBannerTarget => ({
  type: 'chat.group',
  group_id: Number(getChatListGroupId(message)) || 0,
  group_number: groupNumberOf(message),
  group_name: firstNonEmptyText(...valuesOf(message, 'group_name'), ...valuesOf(people.group, 'group_name')) || title,
  group_remark: groupRemarkOf(message, people),
  member_count: numberUnder('member_count', message, people.group),
})

export function privateTarget(message: Fields, people: People): ChatBannerTarget {
  const { user, merchantId, hasService, withMerchant } = people
  const partner = firstSet(...valuesOf(message, 'uuid', 'to_uuid', 'target_uuid'), user.uuid)
  const customer = firstSet(...valuesOf(message, 'uid', 'user_id'), ...valuesOf(user, 'uid', 'user_id'))
  const sendType = Number(valuesOf(message, 'send_type').find(value => value != null)) || 0
  const ids = { type: 'chat.private' as const, mer_id: merchantId, service_user_id: numberUnder('service_user_id', message) }

  // The person is the merchant here, and a customer writes.
  if (merchantId > 0 && !hasService && customer && (sendType === 0 || sendType === 2)) {
    return { ...ids, uuid: partner ?? 0, uid: customer }
  }
  if (withMerchant || partner === '0') return { ...ids, uuid: '0', uid: 0 }
  const sender = senderOf(message, people)
  return { ...ids, uuid: sender.uuid ?? partner ?? 0, uid: sender.uid ?? sender.uuid ?? customer ?? 0 }
}
