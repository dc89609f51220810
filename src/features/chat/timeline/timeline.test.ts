import { expect, test } from 'vitest'
import { isLocalCopy } from '@/domain/messages/message'
import type { TimelineEntry, Message } from '@/domain/messages/message'
import {
  addCopy,
  addMessages,
  QUOTE_DELETED_TEXT,
  changeCopy,
  emptyTimeline,
  deleteMessages,
  deleteMissing,
  updateMessage,
  withdrawMessage,
  withoutOlder,
  withoutWithdrawn,
} from './timeline'
import type { Timeline } from './timeline'

const baseMessage = {
  kind: 'text' as const,
  type: 1,
  data: undefined,
  revision: 0,
  time: 0,
  sender: { id: 7, name: '', avatar: '' },
}
const message = (id: number, content = '', isOwn = false): Message => ({
  ...baseMessage,
  id,
  key: String(id),
  content,
  isOwn,
  source: {},
})
const addSentCopy = (timeline: Timeline, key: string, content: string) =>
  addCopy(timeline, { ...baseMessage, key, content, isOwn: true })
/**
 * Key and id of a message: "33" is message 3, and "a6" message 6, which took over the key of the local copy a. A local
 * copy has no id: "a…" waits for its echo, "a✗" is undelivered.
 */
function formatRow(entry: TimelineEntry) {
  if (!isLocalCopy(entry)) return `${entry.key}${entry.id}`
  return entry.key + (entry.undelivered ? '✗' : '…')
}
const formatRows = (timeline: Timeline) => timeline.entries.map(formatRow).join(' ')

const initialTimeline = addMessages(emptyTimeline, [message(3), message(4)])

test("shows every message once and in the server's order, in whatever order they arrive", () => {
  const timeline = [[message(9)], [message(2), message(3)], [message(5), message(4), message(9)]].reduce(
    addMessages,
    initialTimeline,
  )
  expect(timeline.entries.map(({ id }) => id)).toEqual([2, 3, 4, 5, 9])
  expect(addMessages(timeline, [message(4)])).toBe(timeline)
})

test('shows a sent message at the end until its echo arrives, which takes over the row', () => {
  const sent = addMessages(addSentCopy(initialTimeline, 'a', '好'), [message(5)])
  expect(formatRows(sent)).toBe('33 44 55 a…')
  expect(formatRows(addMessages(sent, [message(6, '好', true)]))).toBe('33 44 55 a6')
})

test.each<[string, Message[], string]>([
  ['the same text by another user', [message(5, '好')], '33 44 55 a… b…'],
  ['another text by the same user', [message(5, '好的', true)], '33 44 55 a… b…'],
  ['the same text from before', [message(2, '好', true)], '22 33 44 a… b…'],
  ['the first echo', [message(5, '好', true)], '33 44 a5 b…'],
  ['both echoes', [message(5, '好', true), message(6, '好', true)], '33 44 a5 b6'],
])('matches two equal sent messages with %s', (_case, arriving, shown) => {
  expect(formatRows(addMessages(addSentCopy(addSentCopy(initialTimeline, 'a', '好'), 'b', '好'), arriving))).toBe(shown)
})

test.each<[string, string[], Message[], string]>([
  ['a censored word', ['在吗', '这傻瓜价'], [message(5, '这**价', true)], '33 44 b5 a…'],
  [
    'escaped HTML, escaped again',
    ['A100 < "9万"'],
    [message(5, 'A100 &amp;lt; &amp;quot;9万&amp;quot;', true)],
    '33 44 a5',
  ],
  ['a lost emoji', ['好👍🏻'], [message(5, '好????', true)], '33 44 a5'],
  [
    'a listing with other punctuation',
    ['{"id":7,"desc":"全新，现货"}'],
    [message(5, '{"desc":"全新,现货","id":"7"}', true)],
    '33 44 a5',
  ],
  [
    'two censored in a row, in one page',
    ['傻瓜', '傻瓜', '好'],
    [message(5, '**', true), message(6, '**', true), message(7, '好', true)],
    '33 44 a5 b6 c7',
  ],
  ['a text from another phone, while this one is being sent', ['在吗'], [message(5, '好的', true)], '33 44 55 a…'],
  ['a censored text from another phone', ['在吗'], [message(5, '**价', true)], '33 44 55 a…'],
  ['a picture during its upload', [''], [message(5, '**', true)], '33 44 55 a…'],
])('finds the sent message that the server has altered: %s', (_case, sent, arriving, shown) => {
  const timeline = sent.reduce(
    (timeline, content, index) => addSentCopy(timeline, 'abc'[index]!, content),
    initialTimeline,
  )
  expect(formatRows(addMessages(timeline, arriving))).toBe(shown)
})

test('finds a sent picture whose URL got a host', () => {
  const picture = { kind: 'picture' as const, type: 3, data: undefined }
  const sent = ['/uploads/a.jpg', ''].reduce(
    (timeline, content, index) =>
      addCopy(timeline, { ...baseMessage, ...picture, key: 'ab'[index]!, content, isOwn: true }),
    initialTimeline,
  )
  expect(
    formatRows(addMessages(sent, [{ ...message(5, 'https://img.example.com/uploads/a.jpg?w=1', true), ...picture }])),
  ).toBe('33 44 a5 b…')
})

test('matches a late echo with its message, although the next echo arrived earlier', () => {
  const first = addSentCopy(initialTimeline, 'a', '好')
  const second = addSentCopy(addMessages(first, [message(8)]), 'b', '好')
  expect(formatRows(addMessages(addMessages(second, [message(9, '好', true)]), [message(5, '好', true)]))).toBe(
    '33 44 a5 88 b9',
  )
})

test('keeps an undelivered message in place until its echo arrives, and takes no earlier message for the echo', () => {
  const failed = changeCopy(addMessages(addSentCopy(initialTimeline, 'a', '好'), [message(6)]), 'a', {
    undelivered: true,
  })
  const later = addMessages(failed, [message(7), message(2)])
  expect(formatRows(later)).toBe('22 33 44 66 a✗ 77')
  expect(formatRows(addMessages(later, [message(5, '好', true)]))).toBe('22 33 44 a5 66 77')

  // `Infinity` removes all messages but the local copy.
  const reopened = addMessages(withoutOlder(later, Infinity), [message(4), message(6, '好', true), message(7)])
  expect(formatRows(reopened)).toBe('44 a✗ 66 77') // message 6 existed before, so it isn't the echo
})

test('removes deleted messages, empties or hides withdrawn ones, and replaces the texts of both where they are quoted', () => {
  const replies = addMessages(
    initialTimeline,
    [3, 4, 9].map(id => ({
      ...message(id + 10, '好'),
      answered: { id, name: '陈屿', type: 1, text: '有货', picture: '', source: {} },
    })),
  )
  const getQuotedTexts = ({ entries }: Timeline) =>
    entries.flatMap(({ answered }) => (answered ? `${answered.name}${answered.text}` : []))
  const deleted = deleteMessages(replies, new Map([['3', QUOTE_DELETED_TEXT]]))
  expect(formatRows(addMessages(deleted, [message(3), message(2)]))).toBe('22 44 1313 1414 1919')
  // In a group, the content of a withdrawal is the id of the withdrawn message.
  expect(getQuotedTexts(addMessages(deleted, [{ ...message(20, '4'), kind: 'withdrawn' }]))).toEqual([
    QUOTE_DELETED_TEXT,
    '引用的消息已撤回',
    '陈屿有货',
  ])
  expect(withdrawMessage(initialTimeline, '3').entries[0]).toMatchObject({ kind: 'withdrawn', content: '' })
  expect(withdrawMessage(initialTimeline, undefined)).toBe(initialTimeline)
  const withdrawalOfMessage3 = { ...message(5, '3'), kind: 'withdrawn' as const }
  expect(withoutWithdrawn(addMessages(initialTimeline, [withdrawalOfMessage3]).entries).map(({ id }) => id)).toEqual([
    4, 5,
  ]) // the withdrawal itself stays
})

test('hides a quoted message that was deleted while the socket was disconnected', () => {
  const replyTo = (id: number, text: string) => ({
    ...message(7, '好'),
    answered: { id, name: '', type: 1, text, picture: '', source: {} },
  })
  const getQuotedText = (timeline: Timeline) => timeline.entries.find(({ id }) => id === 7)?.answered?.text
  const loaded = addMessages(initialTimeline, [replyTo(2, '底价9万')])
  expect(getQuotedText(addMessages(loaded, [replyTo(2, QUOTE_DELETED_TEXT)]))).toBe(QUOTE_DELETED_TEXT)
  expect(getQuotedText(deleteMissing(loaded, [message(1), message(3), message(4), message(7)]))).toBe(
    QUOTE_DELETED_TEXT,
  )
  // The quoted message may be older than this page.
  expect(getQuotedText(deleteMissing(loaded, [message(3), message(4), message(7)]))).toBe('底价9万')
})

test('replaces a message with its newer state, never with an older one', () => {
  const card = (revision: number, content: string) => ({
    ...message(4, content),
    kind: 'supplyCard' as const,
    revision,
  })
  const contentOf = (timeline: Timeline) => timeline.entries.find(({ id }) => id === 4)?.content
  const loaded = addMessages(emptyTimeline, [card(2, '两台')])
  for (const revision of [1, 2]) expect(contentOf(addMessages(loaded, [card(revision, '一台')]))).toBe('两台')
  expect(contentOf(addMessages(loaded, [card(3, '一台')]))).toBe('一台')

  const withdrawn = addMessages(loaded, [{ ...message(4), kind: 'withdrawn' }])
  for (const timeline of [withdrawn, addMessages(withdrawn, [card(9, '九台')])]) expect(contentOf(timeline)).toBe('')
})

test('applies a change to a message that arrives later', () => {
  const addExclamationMark = ({ content }: Message) => ({ content: `${content}！` })
  const withdrawn = withdrawMessage(initialTimeline, 6)
  const changedOnce = updateMessage(withdrawn, '7', addExclamationMark) // ids also come as texts
  const changed = updateMessage(changedOnce, 7, addExclamationMark)
  const [, , message6, message7] = addMessages(changed, [message(6, '报错价了'), message(7, '好')]).entries
  expect(message6).toMatchObject({ kind: 'withdrawn', content: '' })
  expect(message7).toMatchObject({ content: '好！！' })
  // The withdrawal of message 6 still waits.
  expect(addMessages(changed, [message(7, '好')]).pendingChanges.size).toBe(1)
})
