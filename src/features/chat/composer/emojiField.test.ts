// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { emojiTable, parseInlineEmojiContent } from '@/domain/messages/emoji'
import { getCaret, getPictureIds, readField, setCaret, getWordBeforeCaret, writeField } from '@/platform/pictureField'

function fieldWith(content: string) {
  const field = document.createElement('div')
  document.body.replaceChildren(field)
  writeField(field, parseInlineEmojiContent(content))
  return field
}

/** Random texts, the same ones in every run. */
function randomTexts(count: number) {
  let seed = 7
  const below = (limit: number) => (seed = seed * 48271 % 2147483647) % limit
  const parts = ['好', 'H100 ', '\n', '  ', '[表情]', '<b>&amp;', '[emoji:zz]', '👍']
  const part = () => below(2) ? emojiTable[below(68)]!.code : parts[below(parts.length)]!
  return Array.from({ length: count }, () => Array.from({ length: below(12) }, part).join(''))
}

test('reads the written text back, and finds every caret position', () => {
  for (const content of randomTexts(100)) {
    const field = fieldWith(content)
    expect(readField(field, 'code')).toBe(content)

    let index = 0
    for (const part of parseInlineEmojiContent(content)) {
      const { length } = typeof part === 'string' ? part : part.alt
      for (let inside = 0; inside <= length; inside++) {
        setCaret(field, index + inside)
        const expected = typeof part === 'string' || inside === 0 ? inside : length
        expect(getCaret(field), `${content} at ${index + inside}`).toBe(index + expected)
      }
      index += length
    }
    expect(readField(field, 'alt')).toHaveLength(index)
  }
})

test.each([
  ['两台<br>', '两台'],
  ['两台\n\n', '两台\n'],
  ['两台<br><br>明天', '两台\n\n明天'],
  ['两台<div><br></div><div>明天<br></div>', '两台\n\n明天'],
  ['<div>两台</div><div><br></div>', '两台\n'],
  ['<br>', ''],
  ['<font>两台</font><img src="x">', '两台'],
])('reads the markup %j as %j', (markup, content) => {
  document.body.innerHTML = markup
  expect(readField(document.body, 'code')).toBe(content)
})

test('returns no caret while the selection is outside of the field', () => {
  const field = fieldWith('两台')
  document.getSelection()!.collapse(document.body, 0)
  expect(getCaret(field)).toBeUndefined()
})

test('returns the word before the caret, and the ids of mentioned users', () => {
  const field = fieldWith('给 @陈')
  setCaret(field, 4)
  expect(getWordBeforeCaret(field)).toBe('@陈')
  const name = { code: '@陈屿\u3000', alt: '@陈屿\u3000', src: 'data:,', id: '9' }
  writeField(field, ['给 ', name, '@', name])
  setCaret(field, 7)
  expect({ word: getWordBeforeCaret(field), mentionedIds: getPictureIds(field), text: readField(field, 'code') }).toEqual({ word: '@', mentionedIds: ['9'], text: '给 @陈屿\u3000@@陈屿\u3000' })
})
