/** Under which names a person's name arrives, the one that counts most first. */
const nameFields = [
  'display_name',
  'displayName',
  'display_nickname',
  'displayNickname',
  'remark_name',
  'remarkName',
  'group_nickname',
  'groupNickname',
  'user_name',
  'userName',
  'sender_nickname',
  'senderNickname',
  'nickname',
  'name',
]
const idFields = ['uid', 'user_id', 'userId', 'uuid', 'contact_uid', 'contactUid']

const NAMELESS = '用户'

/** The name to show for a user, a member, a contact or a message's sender. */
export function getUserDisplayName(person?: object | null): string {
  const fields = (person ?? {}) as Record<string, unknown>
  for (const field of nameFields) {
    const name = String(fields[field] ?? '').trim()
    if (name) return name
  }
  return `${NAMELESS}${idFields.map(field => fields[field]).find(Boolean) ?? ''}`
}

const publicFields = ['group_nickname', 'groupNickname', 'member_nickname', 'memberNickname', 'nickname', 'nick_name', 'nickName', 'user_name', 'userName', 'real_name', 'realName', 'name']

/**
 * What everybody may read: the name in the group, else the person's own. Whatever goes out, such as a call or a link, has
 * this one: how the reader calls somebody is for their own eyes.
 */
export const getPublicName = (...people: (object | null | undefined)[]) =>
  people.flatMap(person => publicFields.map(field => String((person as Record<string, unknown> | null)?.[field] ?? '').trim())).find(Boolean) ?? ''

/** The first record that knows anything about the person decides, if only by an id. */
export const getUserDisplayNameFromSources = (...people: (object | null | undefined)[]) =>
  people.map(getUserDisplayName).find(name => name !== NAMELESS) ?? NAMELESS
