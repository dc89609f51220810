import { expect, test } from 'vitest'
import {
  coerceReply,
  date,
  each,
  flag,
  id,
  later,
  list,
  number,
  record,
  required,
  synonyms,
  text,
  within,
  word,
} from './coerceReply'
import type { Coerce } from './coerceReply'

// `coerceRecord.ts` explains descriptions such as 'content|reply$?'.
const comment: Coerce = record('content|reply$?', [list(later(() => comment))])

// Each case: the coercer, the value that the server has sent, and the coerced value.
test.each<[string, Coerce | undefined, unknown, unknown]>([
  ['numbers', list(number), ['1', true, '-1.5', 7, 'paid'], [1, 1, -1.5, 7, 'paid']],
  [
    'missing numbers: 0 only for a count',
    list(record('name|total_num#|score#|rate#?|limit#^')),
    [null, '', 'NULL'].map(none => ({ name: '甲', total_num: none, score: none, rate: none, limit: none })),
    Array.from({ length: 3 }, () => ({ name: '甲', total_num: 0, limit: null })),
  ],
  ['yes and no', list(flag), ['0', 1, 'true', true], [false, true, true, true]],
  ['a word that is neither yes nor no', record('liked!'), { liked: 'none' }, {}],
  ['texts', list(text), [null, 9.9, '9.90'], ['', '9.9', '9.90']],
  ['optional fields', record('a?|b^|c$?', [list()]), { a: null, b: null, c: null }, { b: null }],
  [
    'times as seconds',
    list(number),
    ['2026-06-17 09:38:00', '2026-06-17T01:38:00.000Z', '1781660280'],
    [1781660280, 1781660280, 1781660280],
  ],
  [
    'times as texts, as exact as they came',
    record('pay_time|last_date|edited_at|sn'),
    { pay_time: 1781660280, last_date: '2026/06/17 09:38', edited_at: '2026-06-17T01:38:00.250Z', sn: 1781660280 },
    {
      pay_time: '2026-06-17 09:38:00',
      last_date: '2026-06-17 09:38',
      edited_at: '2026-06-17 09:38:00',
      sn: '1781660280',
    },
  ],
  [
    'ids',
    list(id),
    ['12', 12, '007', '12345678901234567890', 'abc', ''],
    [12, 12, '007', '12345678901234567890', 'abc', ''],
  ],
  [
    'days',
    list(date),
    ['2026/06/17', 20_260_617, '2026-06-17 23:00:00', '2026-06-16T16:00:00Z', 1_781_660_280_000, '2026-06'],
    [...Array.from({ length: 5 }, () => '2026-06-17'), '2026-06'],
  ],
  [
    'a time without a type',
    undefined,
    [{ edited_at: '2026-06-17T09:38:00+08:00' }],
    [{ edited_at: '2026-06-17 09:38:00' }],
  ],
  [
    'sums of floating-point numbers',
    record('total#|price|lines#'),
    { total: 326.90000000000003, price: 1099.9999999999998, lines: 3 },
    { total: 326.9, price: '1100', lines: 3 },
  ],
  [
    'records within records of the same type',
    comment,
    { content: null, reply: [{ content: 7, reply: null }] },
    { content: '', reply: [{ content: '7' }] },
  ],
  ['one record, or several', each(record('id#')), [{ id: '1' }, null], [{ id: 1 }]],
  [
    'a field under another name, in another spelling',
    list(record('group_id# id user.group_id|name')),
    [
      { ID: 8, name: '甲' },
      { name: '乙', user: { groupId: 9 } },
    ],
    [
      { ID: 8, name: '甲', group_id: 8 },
      { name: '乙', user: { groupId: 9 }, group_id: 9 },
    ],
  ],
  ['a list instead of one record', record('id#'), [{ id: '1' }, { id: '2' }], { id: 1 }],
  [
    'a text that a record of the same name lacks',
    record('{} notice|notice_id#|content notice'),
    { notice: { notice_id: 9 } },
    { notice: { notice_id: 9 }, notice_id: 9, content: '' },
  ],
  ['a record in a wrapper', record('name'), { data: { name: '甲' } }, { data: { name: '甲' }, name: '甲' }],
  [
    'a single row instead of a list, and a record that is no row',
    record('topic$|pages$', [list(record('id#')), list(record('id#'))]),
    { topic: { id: '1' }, pages: { total: 0 } },
    { topic: [{ id: 1 }], pages: [] },
  ],
  [
    'a list that kept its keys when it was filtered',
    record('list$ . *', [list(record('id#'))]),
    { 1: { id: '1' }, 3: { id: '3' } },
    { list: [{ id: 1 }, { id: 3 }] },
  ],
  [
    'what servers write for "none"',
    list(record('tags$|shop$?', [list(text), record('name')])),
    [
      { id: 1, tags: '0', shop: [] },
      { id: 2, tags: 'NULL', shop: { id: null } },
    ],
    [
      { id: 1, tags: [] },
      { id: 2, tags: [] },
    ],
  ],
  [
    'a list under another name, beside an empty one',
    record('tags$ tag_list', [list(text)]),
    { tags: [], tag_list: ['现货'] },
    { tags: ['现货'], tag_list: ['现货'] },
  ],
  ['a list instead of a record with a list', record('list$ . *', [list(number)]), ['1'], { list: [1] }],
  [
    'a list under an unknown name',
    record('list$ . *|count#', [list(number)]),
    { data: { rows: ['1'] }, count: 1 },
    { data: { rows: [1] }, list: [1], count: 1 },
  ],
  ['JSON that was encoded for a URL', list(text), encodeURIComponent('["现货"]'), ['现货']],
  ['a list of one number', record('user_ids$ user_id', [list()]), { user_id: 7 }, { user_id: 7, user_ids: [7] }],
  [
    'records that arrive as one text',
    list(record('tag_name .')),
    '现货，拼单',
    [{ tag_name: '现货' }, { tag_name: '拼单' }],
  ],
  ['a text in a record', within('url user.avatar', text), { user: { avatar: '/a.png' } }, '/a.png'],
  ['synonyms', list(synonyms('yes bull 1|no bear 2', word)), ['BULL', 2, 'no', 'maybe'], ['yes', 'no', 'no', 'maybe']],
  [
    'amounts as texts',
    record('price|pay_price|total_price|title'),
    { price: '¥35,040.00', pay_price: 'NULL', total_price: '¥面议', title: '¥5' },
    { price: '35,040.00', pay_price: '', total_price: '¥面议', title: '¥5' },
  ],
  ['missing rows', undefined, { list: [null, { id: 1 }], prices: [null, 2] }, { list: [{ id: 1 }], prices: [null, 2] }],
  [
    "rows that aren't records",
    list(record('id#|name')),
    [null, { id: 1 }, 'x', 5, {}, [], '', { id: null, name: '' }, { name: '甲' }],
    [{ id: 1, name: '' }, { name: '甲' }],
  ],
  [
    'names that every object has',
    record(''),
    { constructor: 'a', toString: null },
    { constructor: 'a', toString: null },
  ],
  [
    'names of more than 300 characters, but not other texts',
    record('title'),
    { title: 'GPU'.repeat(200), content: 'x'.repeat(400) },
    { title: `${'GPU'.repeat(100)}…`, content: 'x'.repeat(400) },
  ],
  [
    'long names and introductions that look like markup',
    undefined,
    { title: '<p'.repeat(200), group_intro: '[1'.repeat(20_000), content: '<p>'.repeat(10_000) },
    { title: `${'<p'.repeat(150)}…`, group_intro: `${'[1'.repeat(10_000)}…`, content: '<p>'.repeat(10_000) },
  ],
])('%s', (_, coerce, sent, expected) => {
  expect(coerceReply(sent, coerce)).toEqual(expected)
})

test('only a missing list that its type requires is a failure', () => {
  const page = record('list$ . *|count#', [required('报价列表数据格式异常', list(record('id#')))])
  expect(coerceReply({ list: null, count: 0 }, page)).toEqual({ list: [], count: 0 })
  expect(() => coerceReply({ count: 2 }, page)).toThrow('报价列表数据格式异常')
  expect(() => coerceReply(null, page)).toThrow('报价列表数据格式异常')
})
