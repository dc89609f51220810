import { expect, test } from 'vitest'
import { readGroupNotice } from './notice'

test.each<[unknown, object | undefined]>([
  [[{ content: ' 周六停电 ', notice_id: 5 }, { content: '更早的' }], { text: '周六停电', id: 5, time: '' }],
  [{ data: { notice: { content: '周六停电', id: 5, updated_at: '2026-01-09 21:05:30' } } }, { id: 5, time: '2026-01-09 08:05' }],
  [{ announcement: '周六停电', publisher: { uid: 12 } }, { id: undefined, publisher: { id: 12, name: '用户12' } }],
  [{ notice: '周六停电', publisher: { nickname: '陈屿', uid: 9 }, publisher_group_nickname: '陈屿-上海仓' }, { publisher: { name: '陈屿', nickname: '陈屿-上海仓' } }],
  [{ notice: { content: '  ' } }, undefined],
  [[], undefined],
  [null, undefined],
])('%j is read as %j', (data, notice) => {
  if (notice) expect(readGroupNotice(data)).toMatchObject(notice)
  else expect(readGroupNotice(data)).toBeUndefined()
})
