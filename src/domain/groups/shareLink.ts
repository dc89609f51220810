import { firstNonEmptyText, firstNonEmpty } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { buildUrl } from '@/platform/pages/address'
import { SHARE_ORIGIN } from '@/session/config'
import { readJoinType } from './group'
import type { Group } from './group'
import { buildGroupJoinPath } from './joinLink'
import type { GroupJoinLink } from './joinLink'

/**
 * Shared links open the group's join page, and contain the group's name and other information as well: outside of the
 * app they open a web page of the API's server, which shows them.
 */

/** Information about the group within a link, for pages that can't load it. */
export interface GroupShareSnapshot {
  group_number?: string
  group_name?: string
  member_count?: number
  group_intro?: string
  group_avatar?: string
  /** 1: anyone can join, 2: an admin has to approve. */
  join_type?: 1 | 2
}

export type ShareFields = GroupJoinLink & {
  groupName?: string
  memberCount?: number | null
  groupIntro?: string
  groupAvatar?: string
  joinType?: number
}

/** Fields of a shared link. */
export const getShareFields = ({ id, number, name, memberCount, intro, avatar, joinType }: Group): ShareFields => ({
  groupId: id,
  groupNumber: number,
  joinMethod: 'share',
  groupName: name,
  memberCount,
  groupIntro: intro,
  groupAvatar: avatar,
  joinType,
})

/** Link for sharing in other apps. This app ignores `inner_frame`. */
export function buildGroupShareUrl(fields: ShareFields) {
  const path = buildGroupJoinPath(fields)
  if (!path) return ''
  const displayQuery = buildGroupShareDisplayQuery(fields)
  return `${SHARE_ORIGIN}${path}&inner_frame=1${displayQuery && `&${displayQuery}`}`
}

/** Characters. */
const MAX_DISPLAY_LENGTH = 3000

/**
 * The group's information within a link. What makes it longer than `maxLength` is left out: first the introduction, then
 * the avatar. Web pages expect texts that are encoded twice, pages of the app once: that is `encodePasses`.
 */
export function buildGroupShareDisplayQuery(
  fields: Fields | ShareFields,
  { maxLength = MAX_DISPLAY_LENGTH, encodePasses = 2 } = {},
) {
  const { group_name, member_count, group_intro, group_avatar, join_type } = parseGroupShareSnapshot(fields)
  const encode = (text?: string) => (text && encodePasses === 2 ? encodeURIComponent(text) : text) // `buildUrl` encodes once more
  const buildQuery = (avatar?: string, intro?: string) =>
    buildUrl('', {
      groupName: encode(group_name),
      memberCount: member_count,
      groupIntro: encode(intro),
      groupAvatar: encode(avatar),
      joinType: join_type,
    }).slice(1)
  const fits = (avatar?: string, intro?: string) => buildQuery(avatar, intro).length <= Math.max(0, maxLength)

  const avatar = group_avatar && fits(group_avatar) ? group_avatar : undefined
  const intro = group_intro && fits(avatar, group_intro) ? group_intro : undefined
  return buildQuery(avatar, intro)
}

/** Counts characters instead of code units, so that no emoji is cut in half. */
const truncate = (text: string, limit: number) => [...text].slice(0, limit).join('') || undefined

/** Reads a link's query, or a group's own fields. */
export function parseGroupShareSnapshot(fields: object = {}): GroupShareSnapshot {
  const source = fields as Fields
  const getText = (name: string, serverName: string) => firstNonEmptyText(source[name], source[serverName])
  const count = Number(firstNonEmpty(source.memberCount, source.member_count) ?? Number.NaN)
  const avatar = truncate(getText('groupAvatar', 'group_avatar'), 600)
  const snapshot = {
    group_number: truncate(getText('groupNumber', 'group_number'), 80),
    group_name: truncate(getText('groupName', 'group_name'), 80),
    member_count: count >= 0 ? Math.floor(count) : undefined,
    group_intro: truncate(getText('groupIntro', 'group_intro'), 300),
    group_avatar: avatar && /^https?:\/\//i.test(avatar) ? avatar : undefined,
    join_type: readJoinType(firstNonEmpty(source.joinType, source.join_type)),
  }
  return Object.fromEntries(Object.entries(snapshot).filter(([, value]) => value !== undefined))
}
