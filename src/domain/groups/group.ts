import type { GroupRole } from '@/api/groups'
import { firstNonEmptyText, isRecord, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readTime } from '@/ui/formatTime'
import { getGroupMemberCount } from './memberCount'
import { isConfirmedGroupMember, isOutside, ownPlaces } from './membership'
import { getLocalGroupNicknameUpdate, getLocalGroupRemarkUpdate } from './ownNames'
import { parseGroupTags } from './tags'

/** A group as the person who looks at it knows it. */
export interface Group {
  /** 0 until it is known: a link may name only the number. */
  readonly id: number
  /** Public, for links and posters. */
  readonly number: string
  readonly name: string
  readonly intro: string
  /** The group's own picture. Most have none; `faces` stand for them. */
  readonly avatar: string
  /** Pictures of up to nine members. */
  readonly faces: readonly string[]
  readonly tags: readonly string[]
  /** Nothing when the record doesn't say. */
  readonly memberCount: number | null
  readonly maxMembers: number | null
  /** 1: anyone may come in, 2: somebody has to agree, 0: not known. */
  readonly joinType: 0 | 1 | 2
  readonly adminsMayCallAll: boolean
  /** Whether the person may call everybody at once. */
  readonly mayCallAll: boolean

  /** Nothing when the record doesn't tell. */
  readonly isMember: boolean | undefined
  /** The person has asked to be let in, and nobody has answered yet. */
  readonly isApplying: boolean
  /** The person's role; empty until it is known, and for who is outside. */
  readonly role: GroupRole | ''
  /** The person's name in this group; empty: the usual one. */
  readonly nickname: string
  /** What the person calls the group. */
  readonly remark: string
  /** In milliseconds; 0 when it isn't known. */
  readonly joinedAt: number
}

export const unknownGroup: Group = {
  id: 0,
  number: '',
  name: '',
  intro: '',
  avatar: '',
  faces: [],
  tags: [],
  memberCount: null,
  maxMembers: null,
  joinType: 0,
  adminsMayCallAll: false,
  mayCallAll: false,
  isMember: undefined,
  isApplying: false,
  role: '',
  nickname: '',
  remark: '',
  joinedAt: 0,
}

export const isRole = (role: unknown): role is GroupRole => role === 'owner' || role === 'admin' || role === 'member'

/** Nothing for what names no way into a group. */
export const readJoinType = (type: unknown) => ([1, 2] as const).find(known => known === Number(type))

const textOf = (from: object, name: string, otherwise: string) => name in from ? firstNonEmptyText(from[name as never]) : otherwise

/** How the person calls the group, and is called in it, as the server has it. */
export function readOwnNames(record: object, known = unknownGroup) {
  const own = recordOf(record, ...ownPlaces)
  return {
    nickname: textOf(own, 'nickname', known.nickname),
    remark: textOf(own, 'group_remark', textOf(record, 'group_remark', known.remark)),
  }
}

/**
 * Reads a group's record. What the record leaves open stays as it was `known`, so that a later and poorer answer takes
 * nothing away. What the person has just renamed counts more than the server, which may need a moment.
 */
export function readGroup(record: unknown, known: Group = unknownGroup): Group {
  if (!isRecord(record)) return known
  const own = recordOf(record, ...ownPlaces)
  const id = Number(record.group_id) || known.id
  const names = readOwnNames(record, known)
  const toldRole = firstNonEmptyText(own.role)
  const role = isRole(toldRole) ? toldRole : known.role
  const outside = isOutside(record)

  return {
    id,
    number: firstNonEmptyText(record.group_number, known.number),
    name: firstNonEmptyText(record.group_name, known.name),
    intro: textOf(record, 'group_intro', known.intro),
    avatar: textOf(record, 'group_avatar', known.avatar),
    faces: 'group_avatar_members' in record ? normalizeAvatarMembers(record) : known.faces,
    tags: 'tags' in record ? parseGroupTags(record.tags) : known.tags,
    memberCount: getGroupMemberCount(record) ?? known.memberCount,
    maxMembers: Number(record.max_members) || known.maxMembers,
    joinType: readJoinType(record.join_type) ?? known.joinType,
    adminsMayCallAll: Number(record.admin_can_at_all) === 1,
    mayCallAll: !outside && readFlag(record.can_at_all) === true,
    isMember: outside ? false : isConfirmedGroupMember(record.is_member) || known.isMember,
    isApplying: Number(record.is_applying) === 1,
    role: outside ? '' : role,
    nickname: getLocalGroupNicknameUpdate(id) ?? names.nickname,
    remark: getLocalGroupRemarkUpdate(id)?.groupRemark ?? names.remark,
    joinedAt: readTime(valuesOf(own, 'join_time', 'created_at', 'create_time').find(Boolean))?.getTime() ?? known.joinedAt,
  }
}

/** Pictures of members, from a list of addresses, members or people. */
export const normalizeAvatarMembers = ({ group_avatar_members: members }: Fields) => Array.isArray(members)
  ? members.map(member => isRecord(member) ? firstNonEmptyText(recordOf(member, 'user').avatar, member.avatar) : firstNonEmptyText(member)).filter(Boolean).slice(0, 9)
  : []

/** What the person calls the group, and how it is called. */
export function formatGroupDisplayName({ groupRemark, groupName }: { groupRemark?: unknown, groupName?: unknown }) {
  const remark = firstNonEmptyText(groupRemark)
  const name = firstNonEmptyText(groupName)
  return remark && name ? `${remark}（${name}）` : remark || name || 'Orvane'
}
