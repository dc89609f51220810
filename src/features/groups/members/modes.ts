import { muteGroupMembers, removeGroupMembers, setGroupAdmins, transferGroupOwner } from '@/api/groups'
import type { GroupRole } from '@/api/groups'
import type { Id } from '@/api/parameters'
import type { Member } from '@/domain/groups/members'
import { failWith } from '../failWith'

/** What an owner or an admin can do with chosen members. */
export interface Mode {
  title: string
  /** The verb on the button. */
  button: string
  /** Only one can be chosen. */
  single?: true
  /** Whom somebody with this role may choose. */
  fits: (member: Member, role: GroupRole | '') => boolean
  /** What can't be undone is asked first. */
  ask?: (members: readonly Member[]) => { title: string, content: string }
  doing: string
  send: (groupId: Id, uids: Id[]) => Promise<unknown>
  done: string
  failed: string
}

const isPlain = ({ role }: Member) => role !== 'owner' && role !== 'admin'

export const modes = {
  add_admin: {
    title: '设置管理员',
    button: '添加',
    fits: isPlain,
    doing: '处理中...',
    send: (group_id, user_ids) => setGroupAdmins({ group_id, user_ids }).catch(failWith('设置管理员失败，请重试')),
    done: '设置管理员成功',
    failed: '设置管理员失败，请重试',
  },
  remove: {
    title: '移除成员',
    button: '移除',
    fits: (member, role) => role === 'owner' ? member.role !== 'owner' : role === 'admin' && member.role === 'member',
    ask: members => ({ title: '确认移除', content: members.length === 1 ? `确定要移除成员"${members[0]!.name}"吗？` : `确定要移除这${members.length}位成员吗？` }),
    doing: '移除中...',
    send: (group_id, uids) => removeGroupMembers({ group_id, user_ids: uids.join(',') }),
    done: '移除成功',
    failed: '移除失败，请重试',
  },
  transfer: {
    title: '移交群聊',
    button: '确定移交',
    single: true,
    fits: member => member.role !== 'owner',
    ask: ([heir]) => ({ title: '确认移交', content: `确定要将群聊移交给"${heir!.name}"吗？移交后您将不再是群主。` }),
    doing: '移交中...',
    send: (group_id, [user_id]) => transferGroupOwner({ group_id, user_id: user_id! }),
    done: '移交成功',
    failed: '移交失败，请重试',
  },
  mute: {
    title: '禁言',
    button: '确定',
    fits: member => !member.isMuted,
    doing: '处理中...',
    send: (group_id, user_ids) => muteGroupMembers({ group_id, user_ids }).catch(failWith('禁言失败，请重试')),
    done: '禁言成功',
    failed: '禁言失败，请重试',
  },
} satisfies Record<string, Mode>

export type ModeName = keyof typeof modes

export const isMode = (name?: string): name is ModeName => name !== undefined && Object.hasOwn(modes, name)

/** One admin for fifty people, as far as the group can grow; ten where that isn't known. */
export const getGroupAdminLimit = (maxMembers?: string) => Math.max(1, Math.floor((Number(maxMembers) || 500) / 50))

export const canAddGroupAdmins = ({ members, maxMembers, selectedCount }: { members: readonly Member[], maxMembers?: string, selectedCount: number }) =>
  members.filter(({ role }) => role === 'admin').length + selectedCount <= getGroupAdminLimit(maxMembers)
