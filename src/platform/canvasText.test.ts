import { expect, test } from 'vitest'
import { truncateCanvasText, wrapCanvasText } from './canvasText'

/** Chinese characters are 10 wide, all others 5. */
const context = {
  measureText: (text: string) =>
    ({ width: [...text].reduce((sum, letter) => sum + (letter > 'ÿ' ? 10 : 5), 0) }) as TextMetrics,
}

test.each([
  ['显卡', 20, '显卡'],
  ['八卡整机现货', 45, '八卡整...'],
  ['😀😀😀😀', 35, '😀😀...'],
  ['  两 \n 行 ', 25, '两 行'],
  ['显卡', 12, '..'],
  ['显卡', 0, ''],
  [undefined, 50, ''],
])('%s in a space of %d pixels is shortened to %s', (text, width, shortened) => {
  expect(truncateCanvasText(context, text, width)).toBe(shortened)
})

test.each([
  ['一二三四五六', 30, 3, ['一二三', '四五六']],
  ['一二三四五六七', 30, 2, ['一二三', '四...']],
  ['一二三四', 30, 1, ['一...']],
  ['H100现货', 20, 3, ['H100', '现货']],
  ['一二', 8, 3, ['.']],
  ['', 30, 2, []],
])('%s in a space of %d pixels is wrapped into at most %d lines', (text, width, maxLines, lines) => {
  expect(wrapCanvasText(context, text, width, maxLines)).toEqual(lines)
})
