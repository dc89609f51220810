import type { Id } from '@/api/parameters'
import { getWebOrigin } from '@/platform/device'
import { isLocalServer } from '@/platform/isLocalServer'
import { buildUrl } from '@/platform/pages/address'
import { SITE_HOST } from '@/session/externalUrl'
import { readJoinType } from './group'

/**
 * All links into a group open the join page, which loads the group from the server. `shareLink.ts` builds those that
 * users share.
 */
const JOIN_PAGE = '/pages/chat/group_chat/apply_join_group'

/** QR codes open a web page of the company's website. The local server has its own copy. */
const QR_ORIGIN = isLocalServer ? getWebOrigin() : `https://${SITE_HOST}`

/** Source of a join request: a QR code, a shared link, or an entry in the app. */
export type JoinMethod = 'scan' | 'share' | 'invite'

export const isJoinMethod = (method: unknown): method is JoinMethod =>
  method === 'scan' || method === 'share' || method === 'invite'

export interface GroupJoinLink {
  groupId?: Id | null
  groupNumber?: Id | null
  joinMethod?: JoinMethod
  /** For links of a card: the group's join type when it was shared. */
  groupJoinType?: number
  supplyCardId?: Id
  supplyCardType?: string
  supplyCardTitle?: string
  supplyCardSnapshot?: string
}

/** Removes empty values, and keeps the order of the others. */
const withoutEmpty = (values: Record<string, Id | null | undefined>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value != null && value !== '')) as Record<string, Id>

/** Query of the join page, without the question mark. Empty if the link has no group. */
export function buildGroupJoinQuery({ groupId, groupNumber, joinMethod, groupJoinType, ...card }: GroupJoinLink = {}) {
  const group = withoutEmpty({ groupId, groupNumber })
  if (!Object.keys(group).length) return ''
  const cardFields = withoutEmpty({
    supply_card_id: card.supplyCardId,
    supply_card_type: card.supplyCardType,
    supply_card_title: card.supplyCardTitle,
    supply_card_snapshot: card.supplyCardSnapshot,
  })
  return buildUrl('', {
    ...group,
    join_method: isJoinMethod(joinMethod) ? joinMethod : 'share',
    group_join_type: Object.keys(cardFields).length ? readJoinType(groupJoinType) : undefined,
    ...cardFields,
  }).slice(1)
}

export function buildGroupJoinPath(link: GroupJoinLink) {
  const query = buildGroupJoinQuery(link)
  return query && `${JOIN_PAGE}?${query}`
}

/** Content of a group's QR code: a web page that opens the app. Empty without a group. */
export function buildGroupJoinQrUrl({ groupId, groupNumber }: { groupId?: Id | null; groupNumber?: Id | null }) {
  // A group that isn't loaded yet has the id 0. Other links keep that, a QR code doesn't.
  const group = withoutEmpty({ groupId: groupId || undefined, groupNumber })
  return Object.keys(group).length ? buildUrl(`${QR_ORIGIN}/mp/group-join/`, { ...group, join_method: 'scan' }) : ''
}
