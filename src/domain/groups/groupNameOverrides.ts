import type { Id } from '@/api/parameters'
import { firstNonEmptyText, isRecord } from '@/domain/fields'
import { getServerTime } from '@/platform/serverTime'
import { userStorage } from '@/session/userStorage'

/**
 * The user's new name for a group (备注), and the group's real name. The server's lists may still have the old ones.
 */
export interface GroupRemarkOverride {
  /** Empty when the user removed the remark. */
  groupRemark: string
  groupName: string
}

/** Milliseconds for which a value that was saved on this phone overrides the server's. */
const OVERRIDE_TTL = 600_000

const remarks = userStorage('group_remark_update_cache')
/** What the user is called in each group. */
const nicknames = userStorage('group_nickname_update_cache')

/** Undefined when nothing was saved within `OVERRIDE_TTL`. */
function getRecentEntry(cache: typeof remarks, groupId: Id) {
  const entry = cache.getRecord()?.[groupId]
  if (!isRecord(entry)) return undefined
  const age = getServerTime() - (Number(entry.updateTime) || 0)
  return age <= OVERRIDE_TTL ? entry : undefined
}

const saveEntry = (cache: typeof remarks, groupId: Id, entry: object) =>
  cache.set({ ...cache.getRecord(), [groupId]: { ...entry, updateTime: getServerTime() } })

export function getLocalGroupRemarkUpdate(groupId: Id): GroupRemarkOverride | undefined {
  const entry = getRecentEntry(remarks, groupId)
  // With a single value, `firstNonEmptyText` returns its text, or an empty one.
  return entry && { groupRemark: firstNonEmptyText(entry.groupRemark), groupName: firstNonEmptyText(entry.groupName) }
}

export const overrideGroupRemark = (groupId: Id, remark: GroupRemarkOverride) => saveEntry(remarks, groupId, remark)

/** The user's new name in a group; undefined without a recent change. */
export function getLocalGroupNicknameUpdate(groupId: Id) {
  const entry = getRecentEntry(nicknames, groupId)
  return entry && firstNonEmptyText(entry.nickname)
}

export const overrideGroupNickname = (groupId: Id, nickname: string) => saveEntry(nicknames, groupId, { nickname })
