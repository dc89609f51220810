import type { GroupRole } from '@/api/groups'
import type { Id } from '@/api/parameters'

/** Empty if the user isn't a member, or the role is unknown. */
type Role = GroupRole | ''

/**
 * The lowest role that has each right in a group. Pages show actions according to this table; the server checks them
 * again. All members may read, invite, share, report and leave.
 */
const requiredRoles = {
  editGroup: 'owner',
  letAdminsMentionAll: 'owner',
  appointAdmins: 'owner',
  transfer: 'owner',
  disband: 'owner',
  reviewRequests: 'admin',
  removeMembers: 'admin',
  mute: 'admin',
  deleteMessages: 'admin',
  manageAnnouncement: 'admin',
} as const

export type GroupPermission = keyof typeof requiredRoles

export const mayInGroup = (role: Role, permission: GroupPermission) =>
  role === 'owner' || (role === 'admin' && requiredRoles[permission] === 'admin')

/** Same text as the server's refusal. */
export const getMissingPermissionText = (permission: GroupPermission) =>
  requiredRoles[permission] === 'owner' ? '只有群主可以操作' : '只有群主和管理员可以操作'

/** Whether the viewer may remove another member. Nobody can remove the owner, or themselves. */
export const mayRemove = (role: Role, viewerId: Id | null, member: { role: Role; uid?: Id }) =>
  mayInGroup(role, 'removeMembers') && member.role !== 'owner' && String(member.uid) !== String(viewerId)

const roleLabels: Record<string, string> = { owner: '群主', admin: '管理员', member: '群员' }
const rolesByRank: Role[] = ['owner', 'admin', 'member']

export const getRoleText = (role: Role) => roleLabels[role] ?? ''

/** Sort order: owner, admin, member. */
export const getRoleRank = (role: Role) => (rolesByRank.includes(role) ? rolesByRank.indexOf(role) : rolesByRank.length)
