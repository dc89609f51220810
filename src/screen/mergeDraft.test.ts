import { expect, test } from 'vitest'
import { mergeDraft } from './mergeDraft'

const seen = { title: 'old', tags: ['a'], price: undefined }

test.each([
  ['nothing typed: the newest stands', {}, { title: 'theirs' }, { title: 'theirs' }, {}, []],
  ['another field changed elsewhere: both changes stand', { title: 'mine' }, { tags: ['a', 'b'] }, { title: 'mine', tags: ['a', 'b'] }, { title: 'mine' }, []],
  ['the same field: mine stands, and somebody has to decide', { title: 'mine' }, { title: 'theirs' }, { title: 'mine' }, { title: 'mine' }, ['title']],
  ['the same field, with the same words: nothing to decide', { tags: ['a', 'b'] }, { tags: ['a', 'b'] }, { tags: ['a', 'b'] }, {}, []],
  ['typed and taken back: the newest stands', { title: 'old' }, { title: 'theirs' }, { title: 'theirs' }, {}, []],
  ['emptied', { title: '' }, {}, { title: '' }, { title: '' }, []],
])('%s', (_, typed, elsewhere, result, changes, clashes) => {
  const newest = { ...seen, ...elsewhere }
  const laid = mergeDraft<object>(newest, { ...seen, ...typed }, seen)
  expect({ ...newest, ...laid.changes }).toEqual({ ...seen, ...result })
  expect(laid).toMatchObject({ changes, clashes })
  // Merging once more gives the same result.
  expect(mergeDraft<object>(newest, { ...newest, ...laid.changes }, laid.seen)).toEqual(laid)
})

test('what has arrived without an answer can be taken back', () => {
  const sent = { title: 'mine' }
  expect(mergeDraft<object>({ title: 'mine' }, { title: 'old' }, seen, sent)).toMatchObject({ changes: { title: 'old' }, clashes: [] })
  expect(mergeDraft<object>({ title: 'theirs' }, { title: 'mine' }, seen, sent)).toMatchObject({ changes: sent, clashes: ['title'] })
})
