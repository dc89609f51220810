import type { IndexGroupRecord } from '@/api/groups'
import { readNewestCardTexts } from './cardTexts'

/** A recommended group. */
export interface RecommendedGroup {
  id: number
  /** The public number. May be empty. */
  number: string
  name: string
  avatar: string
  intro: string
  tags: string[]
  /** Avatars of the first members, for a group without a picture. */
  memberAvatars: string[]
  /** Undefined if unknown. */
  memberCount: number | undefined
  /**
   * Number of cards published today. If the server doesn't send it, the number of cards that it sends with the group.
   */
  todayCardCount: number
  /** Texts of the newest cards. */
  cardTexts: string[]
}

const MAX_TAGS = 4
const MAX_AVATARS = 9
const MAX_CARD_TEXTS = 10

function readRecommendedGroup(group: IndexGroupRecord): RecommendedGroup {
  return {
    id: Number(group.group_id),
    number: group.group_number,
    name: group.member_info?.group_remark || group.group_remark || group.group_name || '群聊',
    avatar: group.group_avatar,
    intro: group.group_intro,
    tags: group.tags.map(({ tag_name }) => tag_name).slice(0, MAX_TAGS),
    memberAvatars: group.early_member_avatars.slice(0, MAX_AVATARS),
    memberCount: group.member_count,
    todayCardCount: group.today_card_count ?? group.cards.length,
    cardTexts: readNewestCardTexts(group.cards, MAX_CARD_TEXTS),
  }
}

/** Without duplicates, in the server's order. */
export function readRecommendedGroups(groups: readonly IndexGroupRecord[]) {
  const recommended = groups.map(readRecommendedGroup).filter(({ id }) => id > 0)
  return recommended.filter(({ id }, index) => recommended.findIndex(group => group.id === id) === index)
}
