import { expect, test } from 'vitest'
import { layOutText, textWrapByWidth } from './textPicture'

// Lines are 40 pixels wide and the font size is 10, so four Chinese characters fit.
test.each([
  ['keeps empty lines', '一二\n\n三', ['一二', '', '三']],
  ['keeps empty lines beside a line that is too long', '一二\n\n三四五六七八九', ['一二', '', '三四五六', '七八九']],
  ['wraps only the last character', '一二三四五', ['一二三四', '五']],
  ["drops a space that doesn't fit", '一二三四 ', ['一二三四']],
  ["doesn't split English words", 'ab cd efgh', ['ab cd', 'efgh']],
  ['moves an emoji to the next line, because it is wider than a Chinese character', '一二三🙂四', ['一二三', '🙂四']],
  ['treats a keycap emoji as one character', '1️⃣', ['1️⃣']],
])('%s', (_, text, lines) => {
  expect(textWrapByWidth(text, 40, 10)).toEqual(lines)
})

// The picture is a square of 750 units. With two pixels per unit, it is 1500 pixels wide and high. Its margins at the
// top and bottom are 160 pixels each, so a text ends at 1340 or above.
test('uses a large font for short texts, and the smallest one for texts that are too long for the picture', () => {
  const [short, medium, long] = [
    '欢迎加入群聊',
    '八卡机别塞满，留一槽给散热，夏天能省下一半的报警短信。',
    '字'.repeat(1000),
  ].map(text => layOutText(text, 2))
  expect(short).toMatchObject({ width: 1500, fontSize: 160, lines: ['欢迎加入群聊'] })
  expect(medium!.lines).toHaveLength(4)
  expect(medium!.top + medium!.lines.length * medium!.lineStep).toBeLessThanOrEqual(1340)
  expect(long).toMatchObject({ fontSize: 64, top: 160 })
  expect(long!.lineStep).toBeCloseTo(70.4) // 1.1 times the font size: the narrowest spacing
})
