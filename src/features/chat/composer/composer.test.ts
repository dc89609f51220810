import { expect, test } from 'vitest'
import { createComposer, getDraft } from './composer'

/** The server's type of text messages. */
const TEXT = 1

test('a mention at the end of a message keeps its ideographic space', () => {
  expect(getDraft(createComposer({ type: TEXT, content: ' 你看 @林 晚舟\u3000 \n' })).content).toBe(
    '你看 @林 晚舟\u3000',
  )
})
