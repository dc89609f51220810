import { expect, test } from 'vitest'
import { readAnnouncement } from './announcement'

const publisher = { uid: 9, nickname: '陈屿', avatar: '' }

test('reads an announcement with its publisher and time', () => {
  // The tests run in New York's time zone, where `publish_time` is 20:25.
  const record = {
    notice_id: 5,
    content: ' 周六停电 ',
    publish_time: 1_767_921_930,
    publisher,
    publisher_group_nickname: '陈屿-上海仓',
  }
  expect(readAnnouncement(record)).toMatchObject({
    id: 5,
    text: '周六停电',
    time: '2026-01-08 20:25',
    publisher: { id: 9, name: '陈屿', nickname: '陈屿-上海仓' },
  })
  expect(readAnnouncement({ content: '周六停电' })).toMatchObject({ id: undefined, time: '', publisher: { name: '' } })
})

test.each([[undefined], [{ content: '  ', notice_id: 5 }], [{}]])('reads no announcement from %j', record => {
  expect(readAnnouncement(record)).toBeUndefined()
})
