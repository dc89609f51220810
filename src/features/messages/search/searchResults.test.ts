import { expect, test } from 'vitest'
import { getExcerpt } from './excerpt'
import { formatResultTime } from './formatResultTime'
import { readMessageMatch, readSearchResults } from './searchResults'

test("lists groups, then members, messages and contacts, without groups and messages that can't be opened", () => {
  const rows = readSearchResults(
    {
      contacts: [
        {
          contact_uid: 8,
          display_name: '林总',
          nickname: '林晚舟',
          reliability_remark: '合作三年',
          tags: [{ tag_name: '内存' }],
        },
      ],
      messages: [
        { group_id: 8, group_name: '现货群', match_count: 3, latest: { log_id: 5, plain_text: '' } },
        { group_name: '没有编号' },
      ],
      members: [
        { user_id: 9, user: { nickname: '陈屿', avatar: '/9.png' }, group: { group_id: 8, group_name: '现货群' } },
        { user: {} },
      ],
      groups: [
        { group_id: 8, group_name: '现货群', group_number: '820486', member_count: 486, tags: [{ tag_name: '现货' }] },
        { group_name: '没有编号' },
      ],
    } as never,
    '内存',
  )
  expect(rows.map(({ key, title, lines }) => [key, title, ...lines])).toEqual([
    ['group_8', '现货群', '群号：820486 · 486人', '现货'],
    ['member_8_9', '陈屿', '在群：现货群'],
    ['member_1_1', '用户'], // without ids, the key has the position in the reply
    ['message_8', '现货群'],
    // The tag instead of the remark, because only the tag contains the search text.
    ['contact_8', '林总', '昵称：林晚舟', '内存'],
  ])
  // The group or user whose chat each row opens.
  expect(
    rows.map(({ chat }) => chat && (chat.kind === 'group' ? chat.group_id : chat.kind === 'private' && chat.uuid)),
  ).toEqual([8, 8, undefined, 8, 8])
})

test.each([
  [
    {
      group_id: 8,
      nickname: '群里的陈屿',
      user: { nickname: '陈屿' },
      group: { group_name: '现货群', group_remark: '老现货' },
    },
    { title: '群里的陈屿', lines: ['在群：老现货'], chat: { kind: 'group', group_id: 8 } },
  ],
  [
    { user_id: 9, group: { group_number: '820486' }, match_text: '现货商' },
    { key: 'member_820486_9', title: '用户9', lines: ['现货商'], chat: { kind: 'group', group_id: 0 } },
  ],
])('reads the member %j as %j', (member, result) => {
  const [row] = readSearchResults({ groups: [], members: [member], messages: [], contacts: [] } as never, '')
  expect(row).toMatchObject(result)
})

// A result with several matches shows their number instead of a text.
test.each([
  [0, '还有[表情]吗'],
  [null, '还有[表情]吗'],
  [2, undefined],
])('a result with %s matching messages shows the text %s', (match_count, text) => {
  const messages = [{ group_id: 8, match_count, latest: { plain_text: '还有[emoji:em-tlj-1]吗' } }]
  const [result] = readSearchResults({ groups: [], members: [], contacts: [], messages } as never, '还有')
  expect(result!.lines[0]).toBe(text)
})

test.each([
  [{ sender_uid: 42 }, '用户42'],
  [{}, '未知'],
  [{ sender_nickname: '小陈', nickname: null, user: { display_name: '陈总', nickname: '陈屿' } }, '陈总'],
])('the sender of %j is %s', (message, sender) => {
  expect(readMessageMatch({ plain_text: '', ...message } as never, 0).sender).toBe(sender)
})

const now = new Date(2024, 2, 9, 12)
test.each([
  [new Date(2024, 2, 9, 9, 5).getTime() / 1000, '09:05'],
  ['2024-03-08 23:59:00', '昨天'],
  ['2024-03-05 22:00:00', '3-5'],
  ['很久以前', '很久以前'],
  [undefined, ''],
])('formats the time %s as %s', (time, text) => {
  expect(formatResultTime(time, now)).toBe(text)
})

test('shortens a long text around the match', () => {
  expect(getExcerpt('上海仓新到一批整机，今天开始排队验机，H100 也有', 'h100')).toBe('…开始排队验机，H100 也有')
  expect(getExcerpt('H100 两台', 'H100')).toBe('H100 两台')
})
