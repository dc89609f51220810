import type { Id } from '@/api/parameters'
import { isGroupConversation } from '@/domain/messages/conversation'
import { firstNonEmptyText, firstSet, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readOwnFlag } from '@/domain/messages/sender'

const isFilled = (record: Fields) => Object.keys(record).length > 0

/** The records inside a message that tell about its people. Which of them are there depends on the kind of chat. */
export function readPeople(message: Fields) {
  const group = recordOf(message, 'group')
  const merchant = recordOf(message, 'merchant')
  const service = recordOf(message, 'service', 'customer_service')
  const merchantId = Number(firstSet(...valuesOf(message, 'mer_id'))) || 0
  return {
    group,
    /** The reader's own place in the group. */
    membership: [recordOf(message, 'member_info'), recordOf(group, 'member_info')].find(isFilled),
    user: recordOf(message, 'user', 'user_info'),
    sender: recordOf(message, 'sender'),
    member: recordOf(message, 'member', 'group_member'),
    merchant,
    merchantId,
    service,
    hasService: isFilled(service),
    /** Between a merchant and a customer. The user record is the customer then, whoever writes. */
    withMerchant: isFilled(service) || isFilled(merchant) || merchantId > 0,
  }
}

export type People = ReturnType<typeof readPeople>

export const groupNumberOf = (message: Fields) =>
  firstNonEmptyText(...valuesOf(message, 'group_number'), ...valuesOf(message.group, 'group_number'))

export const isGroupMessage = (message: Fields) => isGroupConversation(message)
  || message.type === 'group_chat' || message.type === 'chat.group' || groupNumberOf(message) !== ''

/** Who wrote a private message, as far as it tells. */
export function senderOf(message: Fields, { sender, user, withMerchant }: People) {
  const writer = withMerchant ? {} : user
  const uid = firstSet(
    ...valuesOf(message, 'sender_uid', 'from_uid'),
    ...[sender, writer].flatMap(person => valuesOf(person, 'uid', 'user_id', 'uuid')),
  )
  return {
    uid,
    uuid: firstSet(...valuesOf(message, 'sender_uuid', 'from_uuid'), sender.uuid, writer.uuid) ?? uid,
    name: firstNonEmptyText(
      ...valuesOf(message, 'sender_display_name', 'sender_nickname'),
      ...[sender, writer].flatMap(person => valuesOf(person, 'display_name', 'remark_name', 'nickname', 'name')),
    ),
  }
}

/** Any name that the message has for its sender, the one that the reader gave first. */
export const senderNameOf = (message: Fields, { member, service, user, sender }: People) => firstNonEmptyText(
  ...valuesOf(message, 'sender_display_name', 'sender_nickname', 'display_name', 'display_nickname'),
  ...valuesOf(message, 'remark_name', 'group_nickname', 'user_name', 'nickname', 'name'),
  ...valuesOf(member, 'display_name', 'remark_name', 'group_nickname', 'nickname'),
  ...valuesOf(service, 'display_name', 'nickname', 'name'),
  ...valuesOf(user, 'display_name', 'remark_name', 'group_nickname', 'nickname', 'name'),
  ...valuesOf(sender, 'display_name', 'remark_name', 'nickname', 'name'),
)

/** Whether the person wrote it, on this phone or another one. */
export function isOwnMessage(message: Fields, currentUid: Id | null) {
  const isGroup = isGroupMessage(message)
  const flag = isGroup ? readOwnFlag(message) : undefined
  return flag ?? (Boolean(currentUid) && senderIds(message, isGroup).includes(String(currentUid)))
}

function senderIds(message: Fields, isGroup: boolean) {
  const { user, sender, member, withMerchant } = readPeople(message)
  const idsOf = (record: Fields, ...names: string[]) => valuesOf(record, ...names).filter(id => id != null && id !== '').map(String)

  const certain = [...idsOf(message, 'sender_uid', 'from_uid'), ...idsOf(sender, 'uid', 'uuid', 'user_id')]
  const ofUser = idsOf(user, 'uid', 'uuid', 'user_id')
  const ofMessage = idsOf(message, 'user_id', 'uid')
  if (isGroup) return [...certain, ...ofMessage, ...idsOf(member, 'user_id', 'uid', 'uuid'), ...ofUser]
  if (withMerchant) return certain
  if (ofUser.length) return [...certain, ...ofUser]
  const partner = firstSet(...valuesOf(message, 'service_user_id', 'uuid', 'to_uuid', 'target_uuid'))
  return partner ? certain : [...certain, ...ofMessage]
}
