/*
 * Checks how a message's text is cut into plain text, links and mentions, and that names of new
 * mentions are cleaned.
 */
import { expect, test } from 'vitest'
import { createMention } from './draft'
import { splitText } from './splitText'

test.each([
  // A link never ends with a bracket or a full stop.
  ['看 https://a.com/x?y=1&z=(2)。', ['看 ', { link: 'https://a.com/x?y=1&z=(2' }, ')。']],
  ['https://a.com/型号', [{ link: 'https://a.com/' }, '型号']],
  ['见www.a.com,谢谢', ['见', { link: 'www.a.com' }, ',谢谢']],
  ['看orvapp://open/pages/x?id=1，', ['看', { link: 'orvapp://open/pages/x?id=1' }, '，']],
  ['a@b.com，javascript:alert(1)//', ['a@b.com，javascript:alert(1)//']],
  ['<a href="//a.com">', ['<a href="//a.com">']],
])('finds the links in %s', (text, parts) => {
  expect(splitText(text)).toEqual(parts)
})

test('finds mentions only where they are wanted', () => {
  // An ideographic space ends a name that contains a space.
  expect(splitText('@何以川 你看，@林 晚舟\u3000也是', true)).toEqual([
    { mention: '@何以川' },
    ' 你看，',
    { mention: '@林 晚舟' },
    '\u3000也是',
  ])
  // The same kind of text stays in one piece, since mentions are off by default.
  expect(splitText('@何以川 你看')).toEqual(['@何以川 你看'])
})

test('removes characters that change the text direction from a mentioned name, replaces its line breaks, and cuts it to 40 characters', () => {
  expect(createMention(9, '\u202E陈\n屿').name).toBe('陈 屿')
  // A mention that ends at an ideographic space matches at most 40 characters after the @.
  expect(createMention(9, '长'.repeat(2000)).name).toHaveLength(40)
})
