import { expect, test } from 'vitest'
import { SITE_HOST } from '@/session/externalUrl'
import { buildGroupJoinQrUrl, buildGroupJoinQuery } from './joinLink'

// An unknown method becomes `share`. Only the link of a card has a join type.
test.each([
  [{ groupId: 0 }, 'groupId=0&join_method=share'], // only for a QR code, 0 counts as a missing id
  [{ groupId: '', groupNumber: null }, ''],
  [{ groupNumber: '88', joinMethod: 'qr' as never, groupJoinType: 1 }, 'groupNumber=88&join_method=share'],
  [
    { groupId: 7, joinMethod: 'invite' as const, groupJoinType: 2, supplyCardSnapshot: '{"a b"}' },
    'groupId=7&join_method=invite&group_join_type=2&supply_card_snapshot=%7B%22a%20b%22%7D',
  ],
])('%j has the query %s', (link, query) => {
  expect(buildGroupJoinQuery(link)).toBe(query)
})

test("a QR code opens the company's website", () => {
  expect(buildGroupJoinQrUrl({ groupId: 12, groupNumber: 88 })).toBe(
    `https://${SITE_HOST}/mp/group-join/?groupId=12&groupNumber=88&join_method=scan`,
  )
  expect(buildGroupJoinQrUrl({ groupId: 0 })).toBe('') // the group isn't loaded yet
})
