import { expect, test } from 'vitest'
import { readAnnouncement } from './announcement'

const person = { uid: 9, nickname: '陈屿', avatar: '' }

test('reads a notice with its publisher and time', () => {
  const notice = { notice_id: 5, content: ' 周六停电 ', updated_at: 1_767_921_930, publisher: person, publisher_group_nickname: '陈屿-上海仓' }
  expect(readAnnouncement(notice)).toMatchObject({ id: 5, text: '周六停电', time: '2026-01-08 20:25', publisher: { id: 9, name: '陈屿', nickname: '陈屿-上海仓' } })
  expect(readAnnouncement({ content: '周六停电' })).toMatchObject({ id: undefined, time: '', publisher: { name: '' } })
})

test.each([[undefined], [{ content: '  ', notice_id: 5 }], [{}]])('reads no notice from %j', (record) => {
  expect(readAnnouncement(record)).toBeUndefined()
})
