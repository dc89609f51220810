import { getGroupMemberCount } from '@/domain/groups/memberCount'
import { findRows, firstSet, recordOf, valuesOf } from '@/domain/fields'

/** One of the person's groups, as the me tab previews it. */
export interface MyGroupEntry {
  groupId: number
  groupNumber: string
  name: string
  memberCount: number | null
}

/** The person's own name for a group counts more than the group's. Rows without an id lead nowhere and are left out. */
export function readMyGroups(data: unknown): MyGroupEntry[] {
  return findRows(data, 'list', 'groups').flatMap((row) => {
    const group = recordOf(row, 'group')
    const id = firstSet(...['group_id', 'id'].flatMap(name => [...valuesOf(row, name), ...valuesOf(group, name)]))
    if (!id) return []
    const memberInfo = [recordOf(row, 'member_info'), recordOf(group, 'member_info')]
    const names = ['group_remark', 'group_name', 'name'].flatMap(name => [...valuesOf(row, name), ...valuesOf(group, name)])
    return [{
      groupId: Number(id),
      groupNumber: String(firstSet(...valuesOf(row, 'group_number'), ...valuesOf(group, 'group_number')) ?? ''),
      name: String(firstSet(...memberInfo.flatMap(info => valuesOf(info, 'group_remark')), ...names) ?? `群聊${id}`),
      memberCount: getGroupMemberCount(row),
    }]
  })
}
