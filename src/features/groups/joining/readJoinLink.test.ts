import { expect, test } from 'vitest'
import { buildGroupJoinQrUrl } from '@/domain/groups/joinLink'
import { readJoinLink } from './readJoinLink'

// `q` is the URL of a scanned QR code. Its values override the others. An unknown join method, such as admin, counts as
// a scan. The title 50% shows that texts aren't decoded a second time, which would throw.
test.each([
  [
    { groupId: '5', join_method: 'invite' },
    { group: { group_id: 5 }, joinMethod: 'invite', card: {} },
  ],
  [
    { group_number: '88', join_method: 'admin' },
    { group: { group_number: '88' }, joinMethod: 'scan', card: {} },
  ],
  [
    { q: 'https://a.test/mp?groupId=5&join_method=share#top' },
    { group: { group_id: 5 }, joinMethod: 'share', card: {} },
  ],
  [
    { q: buildGroupJoinQrUrl({ groupId: 5, groupNumber: '88' }), groupId: '9' },
    { group: { group_id: 5 }, joinMethod: 'scan', card: {} },
  ],
  [
    { q: 'nothing', groupId: 'x' },
    { group: undefined, joinMethod: 'scan', card: {} },
  ],
  [
    { groupId: '5', supplyCardId: '12', supply_card_title: '50%' },
    { card: { supply_card_id: '12', supply_card_title: '50%' } },
  ],
])('reads %j as %j', (query, link) => {
  expect(readJoinLink(query)).toMatchObject(link)
})

test('ignores a card without an id or a valid snapshot', () => {
  expect(
    readJoinLink({ groupId: '5', supply_card_type: 'product', supply_card_title: 'H100', supply_card_snapshot: 'x' })
      .card,
  ).toEqual({})
})
