import { expect, test } from 'vitest'
import { keepShown, showEnd, showNewer, showOlder } from './rowWindow'

test('the page holds a part of the rows that moves in steps', () => {
  const rows = Array.from({ length: 300 }, (_, place) => ({ key: String(place) }))
  const span = (part: readonly { key: string }[]) => [part[0]!.key, part.at(-1)!.key].map(Number)

  const end = showEnd(rows)
  expect(span(end)).toEqual([260, 299])
  let shown: readonly { key: string }[] = end
  for (let step = 0; step < 10; step++) shown = showOlder(rows, shown)
  expect(span(shown)).toEqual([220, 269])
  expect(span(showNewer(rows, shown))).toEqual([224, 273])

  const older = [{ key: 'older' }, ...rows.filter(({ key }) => key !== '220')]
  expect(span(keepShown(older, shown, false))).toEqual([221, 269])
  expect(span(keepShown([...rows, { key: '300' }], end, true))).toEqual([260, 300])
  expect(span(keepShown([{ key: '9' }], end, false))).toEqual([9, 9])
})
