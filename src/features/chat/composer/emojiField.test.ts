// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { emojiTable, parseInlineEmojiContent } from '@/domain/messages/emoji'
import { getCaret, getPictureIds, readField, setCaret, getWordBeforeCaret, writeField } from '@/platform/pictureField'

function createField(content: string) {
  const field = document.createElement('div')
  document.body.replaceChildren(field)
  writeField(field, parseInlineEmojiContent(content))
  return field
}

/** Random texts, the same ones in every run. */
function randomTexts(count: number) {
  let seed = 7
  const randomBelow = (limit: number) => (seed = (seed * 48271) % 2147483647) % limit
  const parts = ['好', 'H100 ', '\n', '  ', '[表情]', '<b>&amp;', '[emoji:zz]', '👍']
  /** One of the 68 emojis, or another text. */
  const getPart = () => (randomBelow(2) ? emojiTable[randomBelow(68)]!.code : parts[randomBelow(parts.length)]!)
  return Array.from({ length: count }, () => Array.from({ length: randomBelow(12) }, getPart).join(''))
}

test('reads the written text back, and finds every caret position', () => {
  for (const content of randomTexts(100)) {
    const field = createField(content)
    expect(readField(field, 'code')).toBe(content)

    let partStart = 0
    for (const part of parseInlineEmojiContent(content)) {
      const { length } = typeof part === 'string' ? part : part.alt
      for (let offset = 0; offset <= length; offset++) {
        setCaret(field, partStart + offset)
        // The caret can't be inside of an emoji.
        const expectedOffset = typeof part === 'string' || offset === 0 ? offset : length
        expect(getCaret(field), `${content} at ${partStart + offset}`).toBe(partStart + expectedOffset)
      }
      partStart += length
    }
    expect(readField(field, 'alt')).toHaveLength(partStart)
  }
})

// Browsers add a line break at the very end to make the last line visible. It isn't part of the text.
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
  const field = createField('两台')
  document.getSelection()!.collapse(document.body, 0)
  expect(getCaret(field)).toBeUndefined()
})

test('returns the word before the caret, and the ids of mentioned users', () => {
  const field = createField('给 @陈')
  setCaret(field, 4)
  expect(getWordBeforeCaret(field)).toBe('@陈')
  // The field shows a mention as a picture, which has the user's id.
  const mention = { code: '@陈屿\u3000', alt: '@陈屿\u3000', src: 'data:,', id: '9' }
  writeField(field, ['给 ', mention, '@', mention])
  setCaret(field, 7) // after the single @
  expect({
    word: getWordBeforeCaret(field),
    mentionedIds: getPictureIds(field),
    text: readField(field, 'code'),
  }).toEqual({ word: '@', mentionedIds: ['9'], text: '给 @陈屿\u3000@@陈屿\u3000' })
})
