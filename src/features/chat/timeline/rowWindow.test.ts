import { expect, test } from 'vitest'
import { getRemainingRows, getLastRows, addNewerRows, addOlderRows } from './rowWindow'

test('renders a part of the rows, which moves in steps', () => {
  const rows = Array.from({ length: 300 }, (_, index) => ({ key: String(index) }))
  const span = (part: readonly { key: string }[]) => [part[0]!.key, part.at(-1)!.key].map(Number)

  const end = getLastRows(rows)
  expect(span(end)).toEqual([276, 299])
  let rendered: readonly { key: string }[] = end
  for (let step = 0; step < 10; step++) rendered = addOlderRows(rows, rendered, 5, step > 5 ? 5 : 0)
  expect(span(rendered)).toEqual([226, 279])
  expect(span(addNewerRows(rows, rendered, 5, 2))).toEqual([228, 284])

  const older = [{ key: 'older' }, ...rows.filter(({ key }) => key !== '226')]
  expect(span(getRemainingRows(older, rendered, false))).toEqual([227, 279])
  expect(span(getRemainingRows([...rows, { key: '300' }], end, true))).toEqual([276, 300])
  expect(span(getRemainingRows([{ key: '9' }], end, false))).toEqual([9, 9])
})
