import { expect, test } from 'vitest'
import { readMyGroups } from './groups'

test('the groups are found at any depth, in their order', () => {
  const rows = [{ group_id: 8, group_name: '华东', member_count: 486, member_info: { group_remark: '出货群' } }, { group: { group_id: 12 } }, { group_name: '没有编号' }]
  const groups = [
    { groupId: 8, groupNumber: '', name: '出货群', memberCount: 486 },
    { groupId: 12, groupNumber: '', name: '群聊12', memberCount: null },
  ]
  for (const data of [rows, { list: rows }, { groups: rows }, { data: rows }, { data: { list: rows } }]) expect(readMyGroups(data)).toEqual(groups)
  expect(readMyGroups(null)).toEqual([])
})
