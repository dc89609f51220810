import { expect, test } from 'vitest'
import { getRemainingRows, getLastRows, addNewerRows, addOlderRows } from './rowWindow'

test('renders a part of the rows, moves it through the list in steps, and adapts it to a changed list', () => {
  const rows = Array.from({ length: 300 }, (_, index) => ({ key: String(index) }))
  const getFirstAndLast = (part: readonly { key: string }[]) => [part[0]!.key, part.at(-1)!.key].map(Number)

  const end = getLastRows(rows)
  expect(getFirstAndLast(end)).toEqual([276, 299]) // at first, 24 rows are rendered
  let rendered: readonly { key: string }[] = end
  for (let step = 0; step < 10; step++) {
    const farRowCount = step > 5 ? 5 : 0 // rows that are removed at the other end
    rendered = addOlderRows(rows, rendered, 5, farRowCount)
  }
  expect(getFirstAndLast(rendered)).toEqual([226, 279])
  expect(getFirstAndLast(addNewerRows(rows, rendered, 5, 2))).toEqual([228, 284])

  // The last argument tells whether the rendered rows reach the end of the list. New rows there are then rendered, too.
  const older = [{ key: 'older' }, ...rows.filter(({ key }) => key !== '226')]
  expect(getFirstAndLast(getRemainingRows(older, rendered, false))).toEqual([227, 279])
  expect(getFirstAndLast(getRemainingRows([...rows, { key: '300' }], end, true))).toEqual([276, 300])
  const otherRows = [{ key: '400' }] // none of the rendered rows is left
  expect(getFirstAndLast(getRemainingRows(otherRows, end, false))).toEqual([400, 400])
})
