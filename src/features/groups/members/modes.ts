import type { GroupRole } from '@/api/groups'
import type { Member } from '@/domain/groups/members'
import type { GroupRight } from '@/domain/groups/rights'
import type { MemberChange } from './changeMembers'

/** An action on chosen members of a group. */
export interface Mode {
  title: string
  right: GroupRight
  /** Text of the button. */
  button: string
  /** Only one member can be chosen. */
  single?: true
  /** Whether a user with this role may choose the member. */
  fits: (member: Member, role: GroupRole | '') => boolean
  /** Confirmation of an action that can't be undone. */
  ask?: (members: readonly Member[]) => { title: string, content: string }
  change: MemberChange
  done: string
  failed: string
}

const isPlain = ({ role }: Member) => role !== 'owner' && role !== 'admin'

export const modes = {
  add_admin: {
    title: '设置管理员',
    right: 'appointAdmins',
    button: '添加',
    fits: isPlain,
    change: 'appoint',
    done: '设置管理员成功',
    failed: '设置管理员失败，请重试',
  },
  remove: {
    title: '移除成员',
    right: 'removeMembers',
    button: '移除',
    fits: (member, role) => role === 'owner' ? member.role !== 'owner' : role === 'admin' && member.role === 'member',
    ask: members => ({ title: '确认移除', content: members.length === 1 ? `确定要移除成员"${members[0]!.name}"吗？` : `确定要移除这${members.length}位成员吗？` }),
    change: 'remove',
    done: '移除成功',
    failed: '移除失败，请重试',
  },
  transfer: {
    title: '移交群聊',
    right: 'transfer',
    button: '确定移交',
    single: true,
    fits: member => member.role !== 'owner',
    ask: ([heir]) => ({ title: '确认移交', content: `确定要将群聊移交给"${heir!.name}"吗？移交后您将不再是群主。` }),
    change: 'transfer',
    done: '移交成功',
    failed: '移交失败，请重试',
  },
  mute: {
    title: '禁言',
    right: 'mute',
    button: '确定',
    fits: member => !member.isMuted,
    change: 'mute',
    done: '禁言成功',
    failed: '禁言失败，请重试',
  },
} satisfies Record<string, Mode>

export type ModeName = keyof typeof modes

export const isMode = (name?: string): name is ModeName => name !== undefined && Object.hasOwn(modes, name)

/** One admin for every fifty members that the group may have. Ten if its limit is unknown. */
export const getGroupAdminLimit = (maxMembers?: string) => Math.max(1, Math.floor((Number(maxMembers) || 500) / 50))

export const canAddGroupAdmins = ({ members, maxMembers, selectedCount }: { members: readonly Member[], maxMembers?: string, selectedCount: number }) =>
  members.filter(({ role }) => role === 'admin').length + selectedCount <= getGroupAdminLimit(maxMembers)
