import { expect, test } from 'vitest'
import { createComposer, getDraft } from './composer'

test('a mention at the end of a message keeps its ideographic space', () => {
  expect(getDraft(createComposer({ type: 1, content: ' 你看 @林 晚舟\u3000 \n' })).content).toBe('你看 @林 晚舟\u3000')
})
