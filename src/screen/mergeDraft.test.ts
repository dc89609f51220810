import { expect, test } from 'vitest'
import { mergeDraft } from './mergeDraft'

/** The record as it was when the user began. */
const seen = { title: 'old', tags: ['a'] }

// Each case: the user's input, the changes of others, the merged record, and the expected `changes` and `conflicts`.
test.each([
  ['no input: the newest value is kept', {}, { title: 'theirs' }, { title: 'theirs' }, {}, []],
  ['others changed another field: both changes are kept', { title: 'mine' }, { tags: ['a', 'b'] }, { title: 'mine', tags: ['a', 'b'] }, { title: 'mine' }, []],
  ['others changed the same field: a conflict', { title: 'mine' }, { title: 'theirs' }, { title: 'mine' }, { title: 'mine' }, ['title']],
  ['others changed the same field to the same value: no conflict', { tags: ['a', 'b'] }, { tags: ['a', 'b'] }, { tags: ['a', 'b'] }, {}, []],
  ['a change that was undone: the newest value is kept', { title: 'old' }, { title: 'theirs' }, { title: 'theirs' }, {}, []],
  ['an emptied field', { title: '' }, {}, { title: '' }, { title: '' }, []],
])('%s', (_, typed, elsewhere, result, changes, conflicts) => {
  const newest = { ...seen, ...elsewhere }
  const merged = mergeDraft<object>(newest, { ...seen, ...typed }, seen)
  expect({ ...newest, ...merged.changes }).toEqual({ ...seen, ...result })
  expect(merged).toMatchObject({ changes, conflicts })
  // Merging once more gives the same result.
  expect(mergeDraft<object>(newest, { ...newest, ...merged.changes }, merged.before)).toEqual(merged)
})

test('a change that was saved although its reply got lost can be undone; a later change by others is a conflict', () => {
  const sent = { title: 'mine' }
  expect(mergeDraft<object>({ title: 'mine' }, { title: 'old' }, seen, sent)).toMatchObject({ changes: { title: 'old' }, conflicts: [] })
  expect(mergeDraft<object>({ title: 'theirs' }, { title: 'mine' }, seen, sent)).toMatchObject({ changes: sent, conflicts: ['title'] })
})
