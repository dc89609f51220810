import type { Chat, Reader } from './chats'

export interface Member extends Reader {
  role: 'owner' | 'admin' | 'member'
  /** The member's name in this group; empty: the usual one. */
  nickname: string
  /** What the member calls the group; nobody else sees it. */
  group_remark: string
  is_muted: 0 | 1
  join_time: number
}

export interface GroupTag {
  tag_id: number
  tag_name: string
  color: string
}

export interface GroupProfile {
  group_id: number
  /** Public, for links and posters. */
  group_number: string
  group_name: string
  group_intro: string
  group_avatar: string
  readonly member_count: number
  max_members: number
  /** 1: anyone may come in, 2: somebody has to agree. */
  join_type: 1 | 2
  is_show_index: 0 | 1
  is_all_muted: 0 | 1
  admin_can_at_all: 0 | 1
  tags: GroupTag[]
}

export interface GroupNotice {
  notice_id: number
  uid: number
  content: string
  updated_at: number
}

export interface Group extends Chat {
  profile: GroupProfile
  members: Map<number, Member>
  notice?: GroupNotice
}
