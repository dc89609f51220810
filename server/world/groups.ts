import type { GroupMembership, GroupTag } from '@/api/groups'
import type { Chat, ChatMember } from './chats'

export interface Member extends ChatMember, GroupMembership {}

export interface GroupProfile {
  group_id: number
  /** Public id, for links and posters. */
  group_number: string
  group_name: string
  group_intro: string
  group_avatar: string
  readonly member_count: number
  max_members: number
  /** 1: anyone can join, 2: an admin has to approve. */
  join_type: 1 | 2
  /** 1: the group list of the home page shows it. */
  is_show_index: 0 | 1
  is_all_muted: 0 | 1
  /** 1: admins may mention everybody at once, not only the owner. */
  admin_can_at_all: 0 | 1
  tags: GroupTag[]
}

/** The group's announcement (群公告). */
interface GroupAnnouncement {
  notice_id: number
  uid: number
  content: string
  publish_time: number
}

export interface Group extends Chat {
  profile: GroupProfile
  members: Map<number, Member>
  /** Members whom an admin removed. The group's record tells them so. */
  removed?: Map<number, Member>
  announcement?: GroupAnnouncement
}

/** A user's request to join a group. */
export interface Application {
  apply_id: number
  group_id: number
  uid: number
  /** The applicant's text for the admins. */
  answer: string
  /** 0: pending, 1: approved, 2: refused. */
  status: 0 | 1 | 2
}

export const newMember = (uid: number, now: number, fields: Partial<Member> = {}): Member => ({
  uid,
  role: 'member',
  nickname: '',
  group_remark: '',
  is_muted: 0,
  join_time: now,
  read_log_id: 0,
  ...fields,
})

export const newProfile = (
  members: Map<number, Member>,
  fields: Partial<GroupProfile> & Pick<GroupProfile, 'group_id' | 'group_number' | 'group_name'>,
): GroupProfile => ({
  group_intro: '',
  group_avatar: '',
  get member_count() {
    return members.size
  },
  max_members: 500,
  join_type: 1,
  is_show_index: 1,
  is_all_muted: 0,
  admin_can_at_all: 1,
  tags: [],
  ...fields,
})
