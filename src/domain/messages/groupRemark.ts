import { storage } from '@/platform/storage'
import { getChatListGroupId } from './conversation'
import { firstNonEmptyText, isRecord } from './fields'
import type { Fields } from './fields'

/** How the person calls a group, where the server's lists may not know it yet. */
export interface GroupRemarkOverride {
  /** Empty when the person took the remark back. */
  groupRemark: string
  groupName: string
}

/** What of a conversation's row a remark changes. */
export interface NamedGroupRow {
  name: string
  groupName?: string
  groupRemark?: string
  group?: Fields
}

const KEY = 'group_remark_update_cache'
const GOOD_FOR = 600_000

export function getLocalGroupRemarkUpdate(groupId: string | number): GroupRemarkOverride | undefined {
  const entry = storage.getRecord(KEY)?.[groupId]
  if (!isRecord(entry) || Date.now() - (Number(entry.updateTime) || 0) > GOOD_FOR) return undefined
  return { groupRemark: firstNonEmptyText(entry.groupRemark), groupName: firstNonEmptyText(entry.groupName) }
}

export function applyGroupRemarkToChatListItem(row: NamedGroupRow, { groupRemark, groupName }: GroupRemarkOverride) {
  if (groupName) row.groupName = groupName
  row.groupRemark = groupRemark
  row.group = { ...row.group, ...groupName && { group_name: groupName }, group_remark: groupRemark }
  row.name = groupRemark || firstNonEmptyText(row.group.group_name) || row.groupName || row.name
}

export function applyLocalGroupRemarkOverrides(rows: NamedGroupRow[]) {
  for (const row of rows) {
    const override = getLocalGroupRemarkUpdate(getChatListGroupId(row))
    if (override) applyGroupRemarkToChatListItem(row, override)
  }
}

export function handleGroupRemarkUpdated(rows: NamedGroupRow[], { groupId, ...override }: GroupRemarkOverride & { groupId: string | number }) {
  const row = rows.find(one => String(getChatListGroupId(one)) === String(groupId))
  if (row) applyGroupRemarkToChatListItem(row, override)
}
