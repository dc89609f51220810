import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstPresent } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getWebOrigin } from '@/platform/device'
import { buildUrl } from '@/platform/pages/address'
import { isRehearsal } from '@/platform/rehearsal'
import { HTTP_REQUEST_URL } from '@/session/config'
import { SITE_HOST } from '@/session/externalUrl'
import { readJoinType } from './group'
import type { Group } from './group'

/**
 * The links by which people find into a group. All of them lead to the page that asks to join; that page takes the
 * group itself from the server. What a shared link says about the group besides is for the web page that answers it.
 */
const JOIN_PAGE = '/pages/chat/group_chat/apply_join_group'

/** Serves the pages behind shared links. */
const SHARE_ORIGIN = HTTP_REQUEST_URL || getWebOrigin()

/** Serves the page behind QR codes: the company's website. The local server has that page itself. */
const QR_ORIGIN = isRehearsal ? getWebOrigin() : `https://${SITE_HOST}`

/** How somebody came: by a code, a shared link, or an entry in the app. */
export type JoinMethod = 'scan' | 'share' | 'invite'

export const isJoinMethod = (method: unknown): method is JoinMethod => method === 'scan' || method === 'share' || method === 'invite'

interface GroupJoinLink {
  groupId?: Id | null
  groupNumber?: Id | null
  joinMethod?: JoinMethod
  /** For the link of a card: how the group took people in when it was shared. */
  groupJoinType?: number
  supplyCardId?: Id
  supplyCardType?: string
  supplyCardTitle?: string
  supplyCardSnapshot?: string
}

/** What a link tells about its group, for who can't ask the server. */
export interface GroupShareSnapshot {
  group_number?: string
  group_name?: string
  member_count?: number
  group_intro?: string
  group_avatar?: string
  join_type?: 1 | 2
}

/** Only what is there; in the order in which links have always had it. */
const given = (values: Record<string, Id | null | undefined>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value != null && value !== '')) as Record<string, Id>

/** Empty when the link would name no group. */
export function buildGroupJoinQuery({ groupId, groupNumber, joinMethod, groupJoinType, ...card }: GroupJoinLink = {}) {
  const group = given({ groupId, groupNumber })
  if (!Object.keys(group).length) return ''
  const shared = given({
    supply_card_id: card.supplyCardId,
    supply_card_type: card.supplyCardType,
    supply_card_title: card.supplyCardTitle,
    supply_card_snapshot: card.supplyCardSnapshot,
  })
  return buildUrl('', {
    ...group,
    join_method: isJoinMethod(joinMethod) ? joinMethod : 'share',
    group_join_type: Object.keys(shared).length ? readJoinType(groupJoinType) : undefined,
    ...shared,
  }).slice(1)
}

export function buildGroupJoinPath(link: GroupJoinLink) {
  const query = buildGroupJoinQuery(link)
  return query && `${JOIN_PAGE}?${query}`
}

/** What a group's QR code says: a web page that leads on into the app. Empty when it would name no group. */
export function buildGroupJoinQrUrl({ groupId, groupNumber }: { groupId?: Id | null, groupNumber?: Id | null }) {
  const group = given({ groupId: groupId || undefined, groupNumber })
  return Object.keys(group).length ? buildUrl(`${QR_ORIGIN}/mp/group-join/`, { ...group, join_method: 'scan' }) : ''
}

type ShareFields = GroupJoinLink & { groupName?: string, memberCount?: number | null, groupIntro?: string, groupAvatar?: string, joinType?: number }

/** What a shared link says about a group. */
export const shareFieldsOf = ({ id, number, name, memberCount, intro, avatar, joinType }: Group): ShareFields =>
  ({ groupId: id, groupNumber: number, joinMethod: 'share', groupName: name, memberCount, groupIntro: intro, groupAvatar: avatar, joinType })

/** A link for other apps. */
export function buildGroupShareUrl(fields: ShareFields) {
  const path = buildGroupJoinPath(fields)
  if (!path) return ''
  const shown = buildGroupShareDisplayQuery(fields)
  return `${SHARE_ORIGIN}${path}&inner_frame=1${shown && `&${shown}`}`
}

/** In characters. */
const LONGEST_DISPLAY = 3000
const LONGEST_TIMELINE = 1800

/**
 * What the link shows of the group. A long picture address is left out first, then a long introduction. Web pages
 * read the values encoded twice; a page of the app gets them decoded.
 */
export function buildGroupShareDisplayQuery(fields: Fields | ShareFields, { maxLength = LONGEST_DISPLAY, encodePasses = 2 } = {}) {
  const { group_name, member_count, group_intro, group_avatar, join_type } = parseGroupShareSnapshot(fields)
  const encode = (text?: string) => text && encodePasses === 2 ? encodeURIComponent(text) : text
  const build = (avatar?: string, intro?: string) => buildUrl('', {
    groupName: encode(group_name),
    memberCount: member_count,
    groupIntro: encode(intro),
    groupAvatar: encode(avatar),
    joinType: join_type,
  }).slice(1)
  const fits = (...more: [string?, string?]) => build(...more).length <= Math.max(0, maxLength)

  const avatar = group_avatar && fits(group_avatar) ? group_avatar : undefined
  return build(avatar, group_intro && fits(avatar, group_intro) ? group_intro : undefined)
}

/** Letters that stand for one another in a cut text stay whole. */
const cut = (text: string, most: number) => [...text].slice(0, most).join('') || undefined

/** Reads a link's query, or a group's own fields. */
export function parseGroupShareSnapshot(fields: object = {}): GroupShareSnapshot {
  const source = fields as Fields
  const text = (name: string, other: string) => firstNonEmptyText(source[name], source[other])
  const count = Number(firstPresent(source.memberCount, source.member_count) ?? Number.NaN)
  const avatar = cut(text('groupAvatar', 'group_avatar'), 600)
  const snapshot = {
    group_number: cut(text('groupNumber', 'group_number'), 80),
    group_name: cut(text('groupName', 'group_name'), 80),
    member_count: count >= 0 ? Math.floor(count) : undefined,
    group_intro: cut(text('groupIntro', 'group_intro'), 300),
    group_avatar: avatar && /^https?:\/\//i.test(avatar) ? avatar : undefined,
    join_type: readJoinType(firstPresent(source.joinType, source.join_type)),
  }
  return Object.fromEntries(Object.entries(snapshot).filter(([, value]) => value !== undefined))
}

// Links in WeChat's Moments

/** Opened right inside Moments, a page can only show itself. */
const GROUP_TIMELINE_SINGLE_PAGE_SCENE = 1154

/** The query of a link that opens a page of the app from Moments. */
export function buildGroupTimelineJoinQuery(fields: ShareFields) {
  const query = buildGroupJoinQuery({ ...fields, joinMethod: 'share' })
  if (!query) return ''
  const link = `${query}&timeline_join=1`
  const shown = buildGroupShareDisplayQuery(fields, { maxLength: LONGEST_TIMELINE - link.length - 1, encodePasses: 1 })
  return link + (shown && `&${shown}`)
}

/** Where a page that was opened by such a link sends its visitor, or what it shows inside Moments; nothing for any other link. */
export function resolveGroupTimelineEntry(query: Readonly<Record<string, string | undefined>>, scene?: unknown) {
  if (query.timeline_join !== '1') return undefined
  const joinPath = buildGroupJoinPath({ groupId: query.groupId, groupNumber: query.groupNumber || query.group_number })
  return joinPath
    ? { joinPath, isSinglePage: Number(scene) === GROUP_TIMELINE_SINGLE_PAGE_SCENE, detail: parseGroupShareSnapshot(query) }
    : undefined
}
