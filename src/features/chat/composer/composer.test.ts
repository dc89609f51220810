import { expect, test } from 'vitest'
import { createComposer, draftIn } from './composer'

test('a name keeps the wide space that ends it, also as the last word', () => {
  expect(draftIn(createComposer({ type: 1, content: ' 你看 @林 晚舟\u3000 \n' })).content).toBe('你看 @林 晚舟\u3000')
})
