/** Fields that may hold a user's name, in order of priority. */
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

const DEFAULT_NAME = '用户'

/** Display name of a user, member, contact or author. Without a name, 用户 and the id. */
export function getUserDisplayName(user?: object | null): string {
  const fields = (user ?? {}) as Record<string, unknown>
  for (const field of nameFields) {
    const name = String(fields[field] ?? '').trim()
    if (name) return name
  }
  return `${DEFAULT_NAME}${idFields.map(field => fields[field]).find(Boolean) ?? ''}`
}

/** Uses the first record with a name or an id. Not used in this project; other teams refer to it by this name. */
export const getUserDisplayNameFromSources = (...users: (object | null | undefined)[]) =>
  users.map(getUserDisplayName).find(name => name !== DEFAULT_NAME) ?? DEFAULT_NAME
