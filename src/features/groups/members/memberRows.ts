import type { GroupRole } from '@/api/groups'
import type { Member } from '@/domain/groups/members'
import { memberActions } from './memberActions'
import type { MemberActionName } from './memberActions'

/** A row of the page where members are chosen for an action. */
export type MemberRow =
  | { key: string; heading: string; tip?: string }
  /** `canBeChosen` is false for a member to whom the action has been applied already. */
  | { key: string; member: Member; canBeChosen: boolean }

interface Options {
  actionName: MemberActionName
  members: readonly Member[]
  /** Role of the user. */
  role: GroupRole | ''
  adminLimit: number
}

/** First the members to whom the action has been applied already, if it can be undone, then those who can be chosen. */
export function buildMemberRows({ actionName, members, role, adminLimit }: Options): MemberRow[] {
  const canChoose = (member: Member) => memberActions[actionName].canChoose(member, role)
  const choosableRows = toRows(members.filter(canChoose), true)
  if (actionName === 'mute') {
    const mutedMembers = members.filter(({ isMuted }) => isMuted)
    return [...toRows(mutedMembers, false), ...choosableRows]
  }
  if (actionName === 'add_admin') {
    const adminsAndOwner = members.filter(member => !canChoose(member))
    return [
      ...withHeading('当前管理员', toRows(adminsAndOwner, false)),
      ...withHeading('添加管理员', choosableRows, `最多可设置${adminLimit}个管理员`),
    ]
  }
  return choosableRows
}

/** The key contains `canBeChosen`, so a member who moves to the other part gets a new row. */
const toRows = (members: readonly Member[], canBeChosen: boolean): MemberRow[] =>
  members.map(member => ({ key: `${member.key} ${canBeChosen}`, member, canBeChosen }))

/** Without rows, there is no heading either. */
const withHeading = (heading: string, rows: MemberRow[], tip?: string): MemberRow[] =>
  rows.length ? [{ key: heading, heading, tip }, ...rows] : []
