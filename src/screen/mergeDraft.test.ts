import { expect, test } from 'vitest'
import { mergeDraft } from './mergeDraft'

/** The record as it was when the user began. */
const seen = { title: 'old', tags: ['a'] }

// Each case: the user's input, what others have changed, and the expected `changes` and `conflicts`.
test.each([
  ['no input', {}, { title: 'theirs' }, {}, []],
  ['others changed another field', { title: 'mine' }, { tags: ['a', 'b'] }, { title: 'mine' }, []],
  ['others changed the same field', { title: 'mine' }, { title: 'theirs' }, { title: 'mine' }, ['title']],
  ['others changed the same field to the same value', { tags: ['a', 'b'] }, { tags: ['a', 'b'] }, {}, []],
  ['a change that was undone', { title: 'old' }, { title: 'theirs' }, {}, []],
  ['an emptied field', { title: '' }, {}, { title: '' }, []],
])('%s', (_, typed, elsewhere, changes, conflicts) => {
  const newest = { ...seen, ...elsewhere }
  const merged = mergeDraft<object>(newest, { ...seen, ...typed }, seen)
  expect({ changes: merged.changes, conflicts: merged.conflicts }).toEqual({ changes, conflicts })
  // Merging once more gives the same result.
  expect(mergeDraft<object>(newest, { ...newest, ...merged.changes }, merged.originalFields)).toEqual(merged)
})

test('a change that was saved although its reply got lost can be undone; a later change by others is a conflict', () => {
  const sent = { title: 'mine' }
  const undone = mergeDraft<object>({ title: 'mine' }, { title: 'old' }, seen, sent)
  expect(undone).toMatchObject({ changes: { title: 'old' }, conflicts: [] })
  const inConflict = mergeDraft<object>({ title: 'theirs' }, { title: 'mine' }, seen, sent)
  expect(inConflict).toMatchObject({ changes: sent, conflicts: ['title'] })
})
