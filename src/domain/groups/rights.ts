import type { GroupRole } from '@/api/groups'
import type { Id } from '@/api/parameters'

type Role = GroupRole | ''

/**
 * The lowest role for each right in a group. Screens show actions by this table; the server checks again. Every member
 * may read, invite, share, report and leave.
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

/** Same text as the server's refusal. */
export const explainRight = (right: GroupRight) => rights[right] === 'owner' ? '只有群主可以操作' : '只有群主和管理员可以操作'

/** Nobody can remove the owner, or themselves. */
export const mayRemove = (role: Role, me: Id | null, other: { role: Role, uid?: Id }) =>
  mayInGroup(role, 'removeMembers') && other.role !== 'owner' && String(other.uid) !== String(me)

const labels: Record<string, string> = { owner: '群主', admin: '管理员', member: '群员' }
const ranks: Role[] = ['owner', 'admin', 'member']

export const getRoleText = (role: Role) => labels[role] ?? ''

/** Sort order: owner, admin, member. */
export const rankOf = (role: Role) => ranks.includes(role) ? ranks.indexOf(role) : ranks.length
