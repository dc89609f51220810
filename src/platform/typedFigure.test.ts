import { expect, test } from 'vitest'
import { plainFigure, wholeFigure } from './typedFigure'

test.each([
  ['１００。５', '100.5', '100.'],
  ['1．5', '1.5', '1.'],
  ['1,234,567', '1234567', '1234567'],
  ['1000,000', '1000000', '1000000'], // while the next thousands are typed
  ['100。', '100。', '100.'],
  ['面议，17000-18000', '面议，17000-18000', '1700018000'],
])('%s is %s, and as a number of things %s', (typed, figure, count) => {
  expect({ figure: plainFigure(typed), count: wholeFigure(typed) }).toEqual({ figure, count })
})
