import { expect, test } from 'vitest'
import { keepShown, showEnd, showNewer, showOlder } from './rowWindow'

test('the page holds a part of the rows that moves in steps', () => {
  const rows = Array.from({ length: 300 }, (_, index) => ({ key: String(index) }))
  const span = (part: readonly { key: string }[]) => [part[0]!.key, part.at(-1)!.key].map(Number)

  const end = showEnd(rows)
  expect(span(end)).toEqual([276, 299])
  let shown: readonly { key: string }[] = end
  for (let step = 0; step < 10; step++) shown = showOlder(rows, shown, 5, step > 5 ? 5 : 0)
  expect(span(shown)).toEqual([226, 279])
  expect(span(showNewer(rows, shown, 5, 2))).toEqual([228, 284])

  const older = [{ key: 'older' }, ...rows.filter(({ key }) => key !== '226')]
  expect(span(keepShown(older, shown, false))).toEqual([227, 279])
  expect(span(keepShown([...rows, { key: '300' }], end, true))).toEqual([276, 300])
  expect(span(keepShown([{ key: '9' }], end, false))).toEqual([9, 9])
})
