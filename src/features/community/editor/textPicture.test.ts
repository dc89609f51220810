import { expect, test } from 'vitest'
import { layOutText, textWrapByWidth } from './textPicture'

test.each([
  ['gaps stay', '一二\n\n三', ['一二', '', '三']],
  ['also where a line is too long', '一二\n\n三四五六七八九', ['一二', '', '三四五六', '七八九']],
  ['only the last letter is too much', '一二三四五', ['一二三四', '五']],
  ['a blank that doesn\'t fit is dropped', '一二三四 ', ['一二三四']],
  ['words stay whole', 'ab cd efgh', ['ab cd', 'efgh']],
  ['an emoji that would end at the edge moves on', '一二三🙂四', ['一二三', '🙂四']],
  ['a keycap is one letter', '1️⃣', ['1️⃣']],
])('%s', (_, text, lines) => {
  expect(textWrapByWidth(text, 40, 10)).toEqual(lines)
})

test('short texts are written large, long ones as large as they fit', () => {
  const [short, some, long] = ['欢迎加入群聊', '八卡机别塞满，留一槽给散热，夏天能省下一半的报警短信。', '字'.repeat(1000)].map(text => layOutText(text, 2))
  expect(short).toMatchObject({ width: 1500, size: 160, lines: ['欢迎加入群聊'] })
  expect(some!.lines).toHaveLength(4)
  expect(some!.top + some!.lines.length * some!.step).toBeLessThanOrEqual(1340)
  expect(long).toMatchObject({ size: 64, top: 160 })
  expect(long!.step).toBeCloseTo(70.4)
})
