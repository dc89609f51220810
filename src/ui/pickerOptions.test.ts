import { expect, test } from 'vitest'
import { hasSeveralWheels, namesOf } from './pickerOptions'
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
  expect([hasSeveralWheels(options), namesOf(options, chosen).join(' ')]).toEqual([several, names])
})
