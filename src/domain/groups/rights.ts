import type { GroupRole } from '@/api/groups'
import type { Id } from '@/api/parameters'

type Role = GroupRole | ''

/**
 * What a role allows in a group, and whom else than its owner. Screens offer what stands here; the server has the last
 * word. All the rest is for every member: see, invite, share, report, leave.
 */
const rights = {
  editGroup: 'owner',
  letAdminsCallAll: 'owner',
  appointAdmins: 'owner',
  transfer: 'owner',
  disband: 'owner',
  reviewRequests: 'admin',
  removeMembers: 'admin',
  mute: 'admin',
  deleteMessages: 'admin',
  manageNotice: 'admin',
} as const

export type GroupRight = keyof typeof rights

export const mayInGroup = (role: Role, right: GroupRight) => role === 'owner' || (role === 'admin' && rights[right] === 'admin')

/** In the server's words. */
export const explainRight = (right: GroupRight) => rights[right] === 'owner' ? '只有群主可以操作' : '只有群主和管理员可以操作'

/** Whom somebody may put out of the group: never the owner, and nobody themselves. */
export const mayRemove = (role: Role, me: Id | null, other: { role: Role, uid?: Id }) =>
  mayInGroup(role, 'removeMembers') && other.role !== 'owner' && String(other.uid) !== String(me)

const labels: Record<string, string> = { owner: '群主', admin: '管理员', member: '群员' }
const ranks: Role[] = ['owner', 'admin', 'member']

export const getRoleText = (role: Role) => labels[role] ?? ''

/** Owners stand before admins, and these before members. */
export const rankOf = (role: Role) => ranks.includes(role) ? ranks.indexOf(role) : ranks.length
