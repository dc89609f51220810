import { expect, test } from 'vitest'
import { dayWheels } from './dayWheels'
import { hasSeveralWheels, namesOf, wheelsOf } from './pickerOptions'
import type { PickerOptions } from './pickerOptions'

const list = [{ value: 1, label: '显卡' }, { value: 2, label: '内存' }]
const tree = [{ value: 1, label: '显卡', children: [{ value: 3, label: 'RTX 40 系' }] }, { value: 2, label: '内存' }]

test.each<[string, PickerOptions, number[], boolean, string]>([
  ['one list', list, [2], false, '内存'],
  ['a tree', tree, [1, 3], true, '显卡 RTX 40 系'],
  ['a tree whose branch has changed since', tree, [2, 3], true, '内存'],
  ['several lists', [list, list], [2, 1], true, '内存 显卡'],
  ['nothing to choose', [], [1], false, ''],
])('%s', (_, options, chosen, several, names) => {
  expect({ several: hasSeveralWheels(options), names: namesOf(options, chosen).join(' ') }).toEqual({ several, names })
})

test.each<[string, PickerOptions, number[], number[]]>([
  ['one list', list, [2], [2]],
  ['nothing chosen yet', list, [], [1]],
  ['a tree', tree, [1, 3], [1, 3]],
  ['another branch, which leads no further', tree, [2, 3], [2]],
  ['several lists', [list, list], [2, 7], [2, 1]],
  ['nothing to choose', [], [1], []],
])('the wheels of %s', (_, options, wanted, chosen) => {
  expect(wheelsOf(options, wanted).map(wheel => wheel.chosen)).toEqual(chosen)
})

test.each([
  ['2026-06-17', '2026-06-17', [80, 12, 30]],
  ['2027-02-31', '2027-02-28', [80, 12, 28]],
  ['1970-01-03', '1970-03-15', [80, 10, 17]],
  ['2049-12-31', '2049-05-09', [80, 5, 9]],
])('the wheels for the day %s', (wanted, day, lengths) => {
  const wheels = dayWheels(wanted.split('-'), '1970-03-15', '2049-05-09')
  expect({ day: wheels.map(({ chosen }) => chosen).join('-'), lengths: wheels.map(({ options }) => options.length) }).toEqual({ day, lengths })
})
