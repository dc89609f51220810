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
 * "3" is message 3. "a…" is the sent message a, which waits for its echo, and "a✗" is undelivered. "a6" is message 6,
 * the echo of a, in its row.
 */
function formatRow(entry: TimelineEntry) {
  if (isLocalCopy(entry)) return entry.key + (entry.undelivered ? '✗' : '…')
  return entry.key === String(entry.id) ? entry.key : `${entry.key}${entry.id}`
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
  expect(formatRows(sent)).toBe('3 4 5 a…')
  expect(formatRows(addMessages(sent, [message(6, '好', true)]))).toBe('3 4 5 a6')
})

test.each<[string, Message[], string]>([
  ['the same text by another user', [message(5, '好')], '3 4 5 a… b…'],
  ['another text by the same user', [message(5, '好的', true)], '3 4 5 a… b…'],
  ['the same text from before', [message(2, '好', true)], '2 3 4 a… b…'],
  ['the first echo', [message(5, '好', true)], '3 4 a5 b…'],
  ['both echoes', [message(5, '好', true), message(6, '好', true)], '3 4 a5 b6'],
])('matches two equal sent messages with %s', (_case, arriving, shown) => {
  const sent = addSentCopy(addSentCopy(initialTimeline, 'a', '好'), 'b', '好')
  expect(formatRows(addMessages(sent, arriving))).toBe(shown)
})

/** The texts get the keys a, b and c. */
const sendTexts = (texts: string[]) =>
  texts.reduce((timeline, text, index) => addSentCopy(timeline, 'abc'[index]!, text), initialTimeline)
/** The texts are the messages 5, 6 and 7 by the same user. */
const receiveTexts = (timeline: Timeline, texts: string[]) =>
  addMessages(
    timeline,
    texts.map((text, index) => message(5 + index, text, true)),
  )

test.each<[string, string[], string[], string]>([
  ['a censored word', ['在吗', '这傻瓜价'], ['这**价'], '3 4 b5 a…'],
  ['escaped HTML, escaped again', ['A100 < "9万"'], ['A100 &amp;lt; &amp;quot;9万&amp;quot;'], '3 4 a5'],
  ['a lost emoji', ['好👍🏻'], ['好????'], '3 4 a5'],
  ['other punctuation', ['{"id":7,"desc":"全新，现货"}'], ['{"desc":"全新,现货","id":"7"}'], '3 4 a5'],
  ['two censored in a row, in one page', ['傻瓜', '傻瓜', '好'], ['**', '**', '好'], '3 4 a5 b6 c7'],
])('finds the sent message that the server has altered: %s', (_case, sent, echoes, shown) => {
  expect(formatRows(receiveTexts(sendTexts(sent), echoes))).toBe(shown)
})

test.each([
  ['another text', '在吗', '好的'],
  ['a censored text', '在吗', '**价'],
  ['a censored text, during the upload of a picture', '', '**'],
])('takes no message from another phone for the echo: %s', (_case, sent, received) => {
  expect(formatRows(receiveTexts(sendTexts([sent]), [received]))).toBe('3 4 5 a…')
})

test('finds a sent picture whose URL got a host', () => {
  const picture = { kind: 'picture' as const, type: 3 }
  const addPicture = (timeline: Timeline, key: string, content: string) =>
    addCopy(timeline, { ...baseMessage, ...picture, key, content, isOwn: true })
  const sent = addPicture(addPicture(initialTimeline, 'a', '/uploads/a.jpg'), 'b', '') // b is still being uploaded
  const echo = { ...message(5, 'https://img.example.com/uploads/a.jpg?w=1', true), ...picture }
  expect(formatRows(addMessages(sent, [echo]))).toBe('3 4 a5 b…')
})

test('matches a late echo with its message, although the next echo arrived earlier', () => {
  const first = addSentCopy(initialTimeline, 'a', '好')
  const second = addSentCopy(addMessages(first, [message(8)]), 'b', '好')
  const withNextEcho = addMessages(second, [message(9, '好', true)])
  expect(formatRows(addMessages(withNextEcho, [message(5, '好', true)]))).toBe('3 4 a5 8 b9')
})

test('keeps an undelivered message in place until its echo arrives, and takes no earlier message for the echo', () => {
  const failed = changeCopy(addMessages(addSentCopy(initialTimeline, 'a', '好'), [message(6)]), 'a', {
    undelivered: true,
  })
  const later = addMessages(failed, [message(7), message(2)])
  expect(formatRows(later)).toBe('2 3 4 6 a✗ 7')
  expect(formatRows(addMessages(later, [message(5, '好', true)]))).toBe('2 3 4 a5 6 7')

  // `Infinity` removes all messages but the local copy.
  const reopened = addMessages(withoutOlder(later, Infinity), [message(4), message(6, '好', true), message(7)])
  expect(formatRows(reopened)).toBe('4 a✗ 6 7') // message 6 existed before, so it isn't the echo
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
  expect(formatRows(addMessages(deleted, [message(3), message(2)]))).toBe('2 4 13 14 19')
  // In a group, the content of a withdrawal is the id of the withdrawn message.
  expect(getQuotedTexts(addMessages(deleted, [{ ...message(20, '4'), kind: 'withdrawn' }]))).toEqual([
    QUOTE_DELETED_TEXT,
    '引用的消息已撤回',
    '陈屿有货',
  ])
  expect(withdrawMessage(initialTimeline, '3').entries[0]).toMatchObject({ kind: 'withdrawn', content: '' })
  expect(withdrawMessage(initialTimeline, undefined)).toBe(initialTimeline)
  const withdrawalOfMessage3 = { ...message(5, '3'), kind: 'withdrawn' as const }
  const shown = withoutWithdrawn(addMessages(initialTimeline, [withdrawalOfMessage3]).entries)
  expect(shown.map(({ id }) => id)).toEqual([4, 5]) // the withdrawal itself stays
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
