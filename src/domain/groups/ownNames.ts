import type { Id } from '@/api/parameters'
import { firstNonEmptyText, isRecord } from '@/domain/fields'
import { userStorage } from '@/session/userStorage'

/** The user's remark for a group. The server's lists may still have the old one. */
export interface GroupRemarkOverride {
  /** Empty when the user removed the remark. */
  groupRemark: string
  groupName: string
}

/** How long a value saved on this phone overrides the server's, in milliseconds. */
const GOOD_FOR = 600_000

const remarks = userStorage('group_remark_update_cache')
const nicknames = userStorage('group_nickname_update_cache')

function recall(kept: typeof remarks, groupId: Id) {
  const entry = kept.getRecord()?.[groupId]
  return isRecord(entry) && Date.now() - (Number(entry.updateTime) || 0) <= GOOD_FOR ? entry : undefined
}

const keep = (kept: typeof remarks, groupId: Id, entry: object) =>
  kept.set({ ...kept.getRecord(), [groupId]: { ...entry, updateTime: Date.now() } })

export function getLocalGroupRemarkUpdate(groupId: Id): GroupRemarkOverride | undefined {
  const entry = recall(remarks, groupId)
  return entry && { groupRemark: firstNonEmptyText(entry.groupRemark), groupName: firstNonEmptyText(entry.groupName) }
}

export const keepGroupRemark = (groupId: Id, remark: GroupRemarkOverride) => keep(remarks, groupId, remark)

/** The user's new name in a group; undefined without a recent change. */
export function getLocalGroupNicknameUpdate(groupId: Id) {
  const entry = recall(nicknames, groupId)
  return entry && firstNonEmptyText(entry.nickname)
}

export const keepGroupNickname = (groupId: Id, nickname: string) => keep(nicknames, groupId, { nickname })
