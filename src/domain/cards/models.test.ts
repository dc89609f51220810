import { expect, test } from 'vitest'
import { findModel, sortModels, suggestModels } from './models'

const models = ['A100', 'A100 80G', 'HA100'].map(name => ({ id: name, code: name, name }))

test('custom models come first in the list, but the best match comes first among the suggestions', () => {
  const all = sortModels([...models, { id: 4, code: '', name: 'A100X', isCustom: true }])
  expect(all.map(({ name }) => name)).toEqual(['A100X', 'A100', 'A100 80G', 'HA100'])
  expect(suggestModels(all, 'a100').map(({ name }) => name)).toEqual(['A100', 'A100X', 'A100 80G', 'HA100'])
  expect(suggestModels(all, 'A100', 1)).toHaveLength(1) // 1: the maximum number
})

test.each([
  [' ', [], undefined],
  ['b200', [], undefined],
  ['a100 80g', ['A100 80G'], 'A100 80G'],
  ['Ａ１００　８０ｇ', ['A100 80G'], 'A100 80G'],
  ['a10080', ['A100 80G'], undefined],
])('%j suggests %j and matches %s', (text, suggestions, match) => {
  expect(suggestModels(models, text).map(({ name }) => name)).toEqual(suggestions)
  expect(findModel(models, text)?.name).toBe(match)
})
