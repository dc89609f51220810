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

/** The first record that knows anything about the person decides, if only by an id. */
export const getUserDisplayNameFromSources = (...people: (object | null | undefined)[]) =>
  people.map(getUserDisplayName).find(name => name !== NAMELESS) ?? NAMELESS
