import type { GroupRole } from '@/api/groups'
import type { Member } from '@/domain/groups/members'
import type { GroupPermission } from '@/domain/groups/permissions'
import type { MemberChange } from './changeMembers'

/** An action on chosen members of a group. */
export interface MemberAction {
  title: string
  permission: GroupPermission
  buttonText: string
  /** Only one member can be chosen. */
  isSingleChoice?: true
  /** Whether a user with this role may choose the member. */
  canChoose: (member: Member, role: GroupRole | '') => boolean
  /** Confirmation of an action that can't be undone. */
  getConfirmation?: (members: readonly Member[]) => { title: string; content: string }
  change: MemberChange
  successText: string
  failureText: string
}

const isOrdinaryMember = ({ role }: Member) => role !== 'owner' && role !== 'admin'

export const memberActions = {
  add_admin: {
    title: '设置管理员',
    permission: 'appointAdmins',
    buttonText: '添加',
    canChoose: isOrdinaryMember,
    change: 'appoint',
    successText: '设置管理员成功',
    failureText: '设置管理员失败，请重试',
  },
  remove: {
    title: '移除成员',
    permission: 'removeMembers',
    buttonText: '移除',
    canChoose(member, role) {
      if (role === 'owner') return member.role !== 'owner'
      return role === 'admin' && member.role === 'member' // nobody if the role is unknown ('')
    },
    getConfirmation: members => ({
      title: '确认移除',
      content:
        members.length === 1 ? `确定要移除成员"${members[0]!.name}"吗？` : `确定要移除这${members.length}位成员吗？`,
    }),
    change: 'remove',
    successText: '移除成功',
    failureText: '移除失败，请重试',
  },
  transfer: {
    title: '移交群聊',
    permission: 'transfer',
    buttonText: '确定移交',
    isSingleChoice: true,
    canChoose: member => member.role !== 'owner',
    getConfirmation: ([newOwner]) => ({
      title: '确认移交',
      content: `确定要将群聊移交给"${newOwner!.name}"吗？移交后您将不再是群主。`,
    }),
    change: 'transfer',
    successText: '移交成功',
    failureText: '移交失败，请重试',
  },
  mute: {
    title: '禁言',
    permission: 'mute',
    buttonText: '确定',
    // Also the owner and admins: the server refuses those whom the user may not mute.
    canChoose: member => !member.isMuted,
    change: 'mute',
    successText: '禁言成功',
    failureText: '禁言失败，请重试',
  },
} satisfies Record<string, MemberAction>

export type MemberActionName = keyof typeof memberActions

export const isMemberAction = (name?: string): name is MemberActionName =>
  name !== undefined && Object.hasOwn(memberActions, name)

/** One admin for each fifty members that the group may have. Ten if its maximum is unknown. */
export const getGroupAdminLimit = (maxMembers?: string) => Math.max(1, Math.floor((Number(maxMembers) || 500) / 50))

interface AdminChoice {
  /** All members of the group. */
  members: readonly Member[]
  maxMembers?: string
  selectedCount: number
}

export function canAddGroupAdmins({ members, maxMembers, selectedCount }: AdminChoice) {
  const adminCount = members.filter(({ role }) => role === 'admin').length
  return adminCount + selectedCount <= getGroupAdminLimit(maxMembers)
}
