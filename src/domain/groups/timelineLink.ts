import { buildGroupJoinPath, buildGroupJoinQuery } from './joinLink'
import { buildGroupShareDisplayQuery, parseGroupShareSnapshot } from './shareLink'
import type { ShareFields } from './shareLink'

// Links to a group that are shared in WeChat's Moments

/** WeChat's scene for pages that are previewed inside Moments. */
const GROUP_TIMELINE_SINGLE_PAGE_SCENE = 1154

/** Characters. */
const MAX_TIMELINE_LENGTH = 1800

/** Query of a Moments link that opens the app. Not used in this project; other teams refer to it by this name. */
export function buildGroupTimelineJoinQuery(fields: ShareFields) {
  const query = buildGroupJoinQuery({ ...fields, joinMethod: 'share' })
  if (!query) return ''
  const link = `${query}&timeline_join=1`
  const displayQuery = buildGroupShareDisplayQuery(fields, {
    maxLength: MAX_TIMELINE_LENGTH - link.length - 1,
    encodePasses: 1,
  })
  return link + (displayQuery && `&${displayQuery}`)
}

/**
 * For pages opened from a Moments link: the join page to continue to, and the preview inside Moments. Undefined for
 * other links.
 */
export function resolveGroupTimelineEntry(query: Readonly<Record<string, string | undefined>>, scene?: unknown) {
  if (query.timeline_join !== '1') return undefined
  const joinPath = buildGroupJoinPath({ groupId: query.groupId, groupNumber: query.groupNumber || query.group_number })
  if (!joinPath) return undefined
  const isSinglePage = Number(scene) === GROUP_TIMELINE_SINGLE_PAGE_SCENE
  return { joinPath, isSinglePage, detail: parseGroupShareSnapshot(query) }
}
