/*
 * Checks how chosen values and options fit together: reading labels back, building wheels, and
 * limiting a date to a range. Both tables use the same list and tree, so a value that has gone
 * stale can be compared in each.
 */
import { expect, test } from 'vitest'
import { createDateWheels } from './createDateWheels'
import { hasListValue, getSelectedLabels, createWheels } from './pickerOptions'
import type { PickerOptions } from './pickerOptions'

const list = [
  { value: 1, label: '显卡' },
  { value: 2, label: '内存' },
]
/**
 * Only the first option has children, so a tree can end after one wheel or two.
 */
const tree = [
  { value: 1, label: '显卡', children: [{ value: 3, label: 'RTX 40 系' }] },
  { value: 2, label: '内存' },
]

test.each<[string, PickerOptions, number[], boolean, string]>([
  ['one list', list, [2], false, '内存'],
  ['a tree', tree, [1, 3], true, '显卡 RTX 40 系'],
  ['a tree in which a chosen value no longer exists', tree, [2, 3], true, '内存'],
  ['several lists', [list, list], [2, 1], true, '内存 显卡'],
  ['no options', [], [1], false, ''],
])(
  'reads the labels of the chosen values, and whether the value is a list: %s',
  (_, options, chosen, isList, labels) => {
    expect({ isList: hasListValue(options), labels: getSelectedLabels(options, chosen).join(' ') }).toEqual({
      isList,
      labels,
    })
  },
)

// A stale value differs by place: 7 in a second list falls back to its first option, 1, while 3
// below a childless option gets no wheel at all.
test.each<[string, PickerOptions, number[], number[]]>([
  ['one list', list, [2], [2]],
  ['nothing chosen yet', list, [], [1]],
  ['a tree', tree, [1, 3], [1, 3]],
  ['a tree with a chosen option without children', tree, [2, 3], [2]],
  ['several lists, of which the second lacks the wanted value', [list, list], [2, 7], [2, 1]],
  ['no options', [], [1], []],
])('creates the wheels: %s', (_, options, wanted, chosen) => {
  expect(createWheels(options, wanted).map(wheel => wheel.chosen)).toEqual(chosen)
})

// The last column has the numbers of years, months and days to choose from.
test.each([
  ['2026-06-17', '2026-06-17', [80, 12, 30]],
  ['2027-02-31', '2027-02-28', [80, 12, 28]],
  ['1970-01-03', '1970-03-15', [80, 10, 17]],
  ['2049-12-31', '2049-05-09', [80, 5, 9]],
])('limits %s to the dates from 1970-03-15 to 2049-05-09', (wanted, day, lengths) => {
  // For 1970-01-03 the month rises to 3 and the day to 15, which leaves 10 months and the 17 days
  // from 15 to 31.
  const wheels = createDateWheels(wanted.split('-'), '1970-03-15', '2049-05-09')
  expect({
    day: wheels.map(({ chosen }) => chosen).join('-'),
    lengths: wheels.map(({ options }) => options.length),
  }).toEqual({ day, lengths })
})
