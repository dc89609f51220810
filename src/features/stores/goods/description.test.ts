// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { readDescription, writeDescription } from './description'

const options = { baseUrl: 'https://orvane.test' }
const read = (html: string) => readDescription(html, options).map(({ key: _, ...part }) => part)

test('splits a description into parts, and writes the same HTML again', () => {
  const html =
    '<p>满载测试 4 小时</p><p>附 &lt;报告&gt;</p><p><img src="/art/a.png" alt=""></p><table><tbody><tr><td>功耗</td></tr></tbody></table><p>质保<b>三年</b></p>'
  // `other` is HTML that the editor can't edit, such as a table or bold text.
  expect(read(html)).toEqual([
    { kind: 'text', text: '满载测试 4 小时\n附 <报告>' },
    { kind: 'picture', src: '/art/a.png' },
    { kind: 'other', html: '<table><tbody><tr><td>功耗</td></tr></tbody></table>' },
    { kind: 'other', html: '<p>质保<b>三年</b></p>' },
  ])
  expect(writeDescription(readDescription(html, options))).toBe(html)
})

test('typed HTML stays text, and blank lines and HTML comments are dropped', () => {
  expect(writeDescription([{ key: 1, kind: 'text', text: ' <img src=x onerror=alert(1)>\n\n二行 ' }])).toBe(
    '<p>&lt;img src=x onerror=alert(1)&gt;</p><p>二行</p>',
  )
  expect(read('<p>  </p><!--EndFragment-->')).toEqual([])
})

test.each([
  ['三年质保<p>顺丰包邮</p>', [{ kind: 'text', text: '三年质保\n顺丰包邮' }]],
  ['<p><img src="waiting:1"></p>', [{ kind: 'picture', src: 'waiting:1' }]], // not uploaded yet
  ['<img src="/art/a.png">', [{ kind: 'picture', src: '/art/a.png' }]],
  ['<section><p>功耗</p><p>350W</p></section>', [{ kind: 'other', html: '<section><p>功耗</p><p>350W</p></section>' }]],
  ['<p><img><img src="/art/a.png"></p>', [{ kind: 'other', html: '<p><img><img src="/art/a.png"></p>' }]],
  ['<script>alert(1)</script>', []],
])('reads %s as %j', (html, parts) => expect(read(html)).toEqual(parts))
