/*
 * Checks the emoji table against the picture files, and how texts and keys are resolved with it.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { emojiTable, getEmojiSrcByKey, parseInlineEmojiContent } from './emoji'

test('every emoji has its own key and picture', () => {
  expect(new Set(emojiTable.map(emoji => emoji.key)).size).toBe(68) // the number of emoji
  // The path is relative, so the tests must run in the directory that contains `public`. A failure
  // lists the emoji without a picture.
  expect(emojiTable.filter(emoji => !existsSync(`public${emoji.src}`))).toEqual([])
})

test.each([
  ['', []],
  ['两台', ['两台']],
  ['好[emoji:em-tlj-36][emoji:em-tlj-53]\n明天', ['好', '微笑', '憨笑', '\n明天']],
  ['[emoji:em-tlj-69]a[emoji:]', ['[emoji:em-tlj-69]', 'a[emoji:]']], // the last emoji is 68
])('splits %j into %j', (content, parts) => {
  // Known emoji become their names, so a code left in the result was kept as text.
  expect(parseInlineEmojiContent(content).map(part => (typeof part === 'string' ? part : part.name))).toEqual(parts)
})

test.each([
  ['em-tlj-36', '/emoji/em-tlj-36.webp'],
  ['https://img.example.com/1.png?w=90', 'https://img.example.com/1.png?w=90'],
  ['javascript://x', ''],
  ['em-tlj-0', ''],
])('the picture of %s is "%s"', (key, src) => {
  expect(getEmojiSrcByKey(key)).toBe(src)
})
