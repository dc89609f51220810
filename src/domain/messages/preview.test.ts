import { expect, test } from 'vitest'
import { formatChatMessagePreview, getMessageBodyPreview } from './preview'

test.each([
  [{ msn: 'hi[emoji:smile_1]there' }, 'hi[表情]there'],
  [{ msn: '[emoji:a b] [smile] [emoji:]' }, '[emoji:a b] [smile] [emoji:]'],
  [{ plain_text: '有货', msn: '<p>有货</p>' }, '有货'],
  [{ msn_type: 100, msn: '604' }, '撤回了一条消息'], // 604 is the id of the withdrawn message
  [{ msn: '9.8万', is_revoked: true }, '撤回了一条消息'],
  [{}, '暂无消息'],
  [undefined, '暂无消息'],
  [{ msn_type: 3, msn: 'https://img.example.com/1.png' }, '[图片]'],
  [{ msn_type: 20 }, '[询价信息]'], // a legacy card
  [{ msn_type: 23 }, '[询价信息]'], // a card of the current version
  [{ msn_type: 13 }, '[消息]'], // an unknown type
])('the preview of %j is %s', (message, text) => {
  expect(getMessageBodyPreview(message)).toBe(text)
})

const inquiry = { post_type: 'inquiry' as const, supply_card: { title: 'H100 八卡整机' } }

test.each([
  ['another member', { msn_type: 3 }, { senderName: ' 陈屿 ' }, '陈屿：[图片]'],
  [
    'a member with a long name',
    { msn: '两台' },
    { senderName: '华南服务器整机批发张经理' },
    '华南服务器整机批发…：两台',
  ],
  ['the user', { msn_type: 3 }, { senderName: '陈屿', isCurrentUser: true }, '[图片]'],
  ['an unknown sender', { msn_type: 3 }, {}, '[图片]'],
  [
    'the system',
    { msn: '徐朗加入群聊', is_system: 1 },
    { senderName: '徐朗', isCurrentUser: true },
    '系统消息：徐朗加入群聊',
  ],
  [
    'a member who quotes an inquiry',
    { msn: '两台', quote: inquiry },
    { senderName: '徐朗' },
    '徐朗：[引用询价单] 两台',
  ],
  [
    'a member who quotes a text',
    { msn: '两台', quote: { msn_type: 1, content: '几台？' } },
    { senderName: '徐朗' },
    '徐朗：两台',
  ],
])('previews a group message from %s', (_, message, options, text) => {
  expect(formatChatMessagePreview(message, { isGroup: true, ...options })).toBe(text)
})

test('in a private chat, the preview is only the message itself', () => {
  expect(formatChatMessagePreview({ msn: '两台', quote: inquiry, is_system: 1 }, { senderName: '徐朗' })).toBe('两台')
})
