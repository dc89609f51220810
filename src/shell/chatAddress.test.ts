/*
 * Checks the chat addresses built for tapped banners: private chats, a merchant's customers,
 * customer service and groups. Each table row is laid over a target with empty ids or over one
 * fixed group, and the whole address is compared, so the order of the parameters counts too.
 */
import { expect, test } from 'vitest'
import { buildGroupChatUrl, buildPrivateChatUrl } from './chatAddress'

const chat = '/pages/chat/customer_list/chat?'

// Ids of 0 and "0" count as missing: with uuid "u1" and uid "0", the uid falls back to "u1". A
// uuid of 0, as number or text, selects customer service instead.
test.each([
  [{ uuid: 'u1', uid: '0' }, `${chat}uuid=u1&uid=u1`],
  [{ uuid: 'u1', uid: 7 }, `${chat}uuid=u1&uid=7`],
  [{ uid: 7 }, `${chat}uuid=7&uid=7`],
  [{ uuid: '0', mer_id: 3, uid: 7 }, `${chat}mer_id=3&userId=7`],
  [{ uuid: 0, mer_id: 3 }, `${chat}mer_id=3`],
  [{ uid: 9, mer_id: 4, service_user_id: 2 }, `${chat}userId=9&mer_id=4&service_user_id=2`],
  [{ uuid: 'a&b=c', uid: 1 }, `${chat}uuid=a%26b%3Dc&uid=1`],
  [{ uuid: 'u1', mer_id: 4 }, ''],
  [{}, ''],
])('a banner for %j opens %s', (told, url) =>
  expect(buildPrivateChatUrl({ type: 'chat.private', uuid: '', uid: '', mer_id: 0, service_user_id: 0, ...told })).toBe(url))

const group = { type: 'chat.group' as const, group_id: 8, group_number: '', group_name: '算力', group_remark: '同行', member_count: 0 }

const place = { role: 'member' as const, nickname: '', group_remark: '', is_muted: 0 as const, join_time: 0 }

// In the second row, the member's own remark is an empty text. `??` keeps it, so "x" is skipped,
// and `||` then falls back to the banner's remark.
test.each([
  ['nothing', undefined, 'groupName=%E7%AE%97%E5%8A%9B&groupRemark=%E5%90%8C%E8%A1%8C'],
  ['no own remark', { group_remark: 'x', member_count: 36, member_info: place }, 'groupName=%E7%AE%97%E5%8A%9B&groupRemark=%E5%90%8C%E8%A1%8C&memberCount=36'],
  ['newer names', { group_number: '88', group_name: 'A', group_remark: 'B' }, 'groupNumber=88&groupName=A&groupRemark=B'],
])('a group of which the server tells %s', (_, known, rest) =>
  expect(buildGroupChatUrl(group, known)).toBe(`${chat}isGroup=1&groupId=8&${rest}`))

test('a group without id and number can\'t be opened', () => expect(buildGroupChatUrl({ ...group, group_id: 0 })).toBe(''))
