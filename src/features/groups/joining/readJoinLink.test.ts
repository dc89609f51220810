import { expect, test } from 'vitest'
import { buildGroupJoinQrUrl } from '@/domain/groups/joinLink'
import { readJoinLink } from './readJoinLink'

// `q` is the URL of a scanned QR code.
test.each<[string, Record<string, string>, object]>([
  [
    'a group with the way to join it',
    { groupId: '5', join_method: 'invite' },
    { group: { group_id: 5 }, joinMethod: 'invite', card: {} },
  ],
  [
    'an unknown way to join as a scan',
    { group_number: '88', join_method: 'admin' },
    { group: { group_number: '88' }, joinMethod: 'scan', card: {} },
  ],
  [
    'a scanned address',
    { q: 'https://a.test/mp?groupId=5&join_method=share#top' },
    { group: { group_id: 5 }, joinMethod: 'share', card: {} },
  ],
  [
    'the group of the QR code, not another one in the query',
    { q: buildGroupJoinQrUrl({ groupId: 5, groupNumber: '88' }), groupId: '9' },
    { group: { group_id: 5 }, joinMethod: 'scan', card: {} },
  ],
  ['no group from invalid values', { q: 'nothing', groupId: 'x' }, { group: undefined, joinMethod: 'scan', card: {} }],
  [
    'a card, without decoding its texts a second time, which would throw',
    { groupId: '5', supplyCardId: '12', supply_card_title: '50%' },
    { card: { supply_card_id: '12', supply_card_title: '50%' } },
  ],
])('reads %s', (_, query, link) => {
  expect(readJoinLink(query)).toMatchObject(link)
})

test('ignores a card without an id or a valid snapshot', () => {
  expect(
    readJoinLink({ groupId: '5', supply_card_type: 'product', supply_card_title: 'H100', supply_card_snapshot: 'x' })
      .card,
  ).toEqual({})
})
