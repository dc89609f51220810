/*
 * Checks how prices, counts and times read in the places that show them. Most tables give one
 * value with two expected texts, because a card or row shortens what another place spells out.
 * Times are compared with a fixed `now`, so the results don't depend on the day of the run.
 */
import { expect, test } from 'vitest'
import { formatBadge, formatCount } from './formatCount'
import { formatExactPrice, formatMoney, formatPrice, splitPrice } from './formatMoney'
import { formatAgo, formatTime, readTime } from './formatTime'

test.each([
  [0, '0', '0'],
  ['99.90', '99.90', '99.9'],
  [10_000, '1.00万', '10,000'],
  ['10049', '1.00万', '10,049'],
  ['￥18,888.00', '￥18,888.00', '18,888'], // not a plain number, so cards show it unchanged
  [123_456.789, '12.35万', '123,456.79'],
  [2_180_000, '218.00万', '2,180,000'],
  ['1.5万', '1.5万', '1.5万'],
  ['面议', '面议', '面议'],
  [undefined, '0', ''],
])('formats the price %j as %s on a card, and as %s where it has to be exact', (value, onCard, exact) => {
  expect({ onCard: formatPrice(value), exact: formatExactPrice(value) }).toEqual({ onCard, exact })
})

// 面议 is `NaN` as a number, so it fails the comparison with 10,000 and gets no sign.
test.each([
  [0, '¥0'],
  ['12.50', '¥12.50'],
  [19_800, '1.98万'],
  ['面议', '面议'],
  ['', ''],
])('formats %j as "%s": only prices below 10,000 have a sign', (value, text) => {
  expect(formatMoney(value)).toBe(text)
})

// 万 belongs to the number only within a range; after a single price it is drawn as words.
test.each([
  ['¥9680', '9680', ''],
  ['1.98万', '1.98', '万'],
  ['1.2万-1.5万', '1.2万-1.5万', ''],
  ['面议', '', '面议'],
])('draws both ends of a range in the same size: %s', (text, number, words) => {
  expect(splitPrice(text)).toMatchObject({ number, words })
})

test.each([
  [0, '0', '0'],
  [99, '99', '99'],
  [100, '100', '99+'],
  [1204, '1,204', '99+'],
  [12_345, '1.2万', '99+'],
  [20_000, '2万', '99+'],
])('formats the count %i as %s, and as %s on a badge', (count, text, badge) => {
  expect({ text: formatCount(count), badge: formatBadge(count) }).toEqual({ text, badge })
})

const now = new Date('2026-06-18T09:41:00') // a Thursday

// Rows count midnights and posts count elapsed time: 23:59 on 06-12 is six dates back, but only
// five full days.
test.each([
  ['2026-06-18 00:00:00', '00:00', '9小时前'],
  ['2026-06-18 09:38:10', '09:38', '2分钟前'],
  ['2026-06-18 09:45:00', '09:45', '刚刚'], // a few minutes ahead of the phone's clock
  ['2026-06-17 18:42:00', '昨天 18:42', '14小时前'],
  ['2026-06-16 09:40:00', '周二 09:40', '2天前'],
  ['2026-06-12 23:59:00', '周五 23:59', '5天前'],
  ['2026-06-11 23:59:00', '06-11', '6天前'],
  ['2026-06-11', '06-11', '2026-06-11'],
  ['2025-12-31 08:00:00', '2025-12-31', '2025-12-31'],
])('formats %s as %s in a row, and as %s on a post', (text, inRow, onPost) => {
  // JavaScript reads a date alone as midnight UTC, so a local time is added.
  const time = new Date(text.length > 10 ? text : `${text} 00:00`) // in the phone's time zone
  expect({ inRow: formatTime(time, now), onPost: formatAgo(time, now) }).toEqual({ inRow, onPost })
})

// Numbers below 1e10 are taken as seconds, larger ones as milliseconds.
test.each([[1_781_746_860], [1_781_746_860_000], ['1781746860'], [' 2026-06-18T01:41:00Z ']])(
  'reads %j as the same time',
  value => expect(readTime(value)?.toISOString()).toBe('2026-06-18T01:41:00.000Z'),
)

test.each([[undefined], [null], [''], ['昨天'], [0]])('reads no time from %j', value =>
  expect(readTime(value)).toBeUndefined(),
)
