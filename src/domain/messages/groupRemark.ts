/*
 * Writes group remarks into the rows of a conversation list, in place. Stored overrides go to all
 * rows with a matching group, a single update to the first such row, and both change a row by the
 * same steps.
 */
import { getChatListGroupId } from './conversation'
import { firstNonEmptyText } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getLocalGroupRemarkUpdate } from '@/domain/groups/ownNames'
import type { GroupRemarkOverride } from '@/domain/groups/ownNames'

export { getLocalGroupRemarkUpdate }
export type { GroupRemarkOverride }

/** What of a conversation's row a remark changes. */
interface NamedGroupRow {
  name: string
  groupName?: string
  groupRemark?: string
  group?: Fields
}

export function applyGroupRemarkToChatListItem(row: NamedGroupRow, { groupRemark, groupName }: GroupRemarkOverride) {
  if (groupName) row.groupName = groupName
  row.groupRemark = groupRemark
  row.group = { ...row.group, ...groupName && { group_name: groupName }, group_remark: groupRemark }
  // Must follow the merge above, so that a new group name already counts when an empty remark
  // gives way to it.
  row.name = groupRemark || firstNonEmptyText(row.group.group_name) || row.groupName || row.name
}

export function applyLocalGroupRemarkOverrides(rows: NamedGroupRow[]) {
  for (const row of rows) {
    const override = getLocalGroupRemarkUpdate(getChatListGroupId(row))
    if (override) applyGroupRemarkToChatListItem(row, override)
  }
}

export function handleGroupRemarkUpdated(rows: NamedGroupRow[], { groupId, ...override }: GroupRemarkOverride & { groupId: string | number }) {
  // Ids can be numbers or strings: 5 and '5' are the same group.
  const row = rows.find(one => String(getChatListGroupId(one)) === String(groupId))
  if (row) applyGroupRemarkToChatListItem(row, override)
}
