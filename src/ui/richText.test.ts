// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { readRichText } from './richText'
import type { RichNode } from './richText'

/** Writes the nodes as HTML, so that a case fits on a line. */
function toHtml(node: RichNode): string {
  if (typeof node === 'string') return node
  // Attributes come out in the order in which `readAttributes` sets them, so expected strings must
  // follow it: `style` first, then `src`, `width`, `height` and `alt`.
  const attributes = Object.entries(node.attributes)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join('')
  // Pictures get a closing tag as well, which real HTML lacks. The string is only compared, never
  // parsed again.
  return `<${node.tag}${attributes}>${node.children.map(toHtml).join('')}</${node.tag}>`
}
/**
 * The origin completes relative addresses, and lends its `https:` to those that begin with two
 * slashes.
 */
const sanitize = (html: string) => readRichText(html, 'https://shop.example').map(toHtml).join('')

// Some differences come from the HTML parser and not from the lists: it ignores a `td` outside a
// table, and adds the `tbody` that the table row lacks. `section` and `article` are unwrapped
// because they are in neither list.
test.each([
  ['<p>质保<b>三年</b></p>', '<p>质保<b>三年</b></p>'],
  ['<section><article>整机</article></section>', '整机'],
  [
    '<p style="color: red; text-align: center; position: fixed; width: 900px">现货</p>',
    '<p style="color: red; text-align: center">现货</p>',
  ],
  ['<td>没有表格</td>', '没有表格'],
  [
    '<table><tr><td colspan="2" bgcolor="red">H100</td></tr></table>',
    '<table><tbody><tr><td colspan="2">H100</td></tr></tbody></table>',
  ],
  [
    '<img src="https://a.example/1.png" width="750" height="300" class="x">',
    '<img src="https://a.example/1.png" width="750" height="300" alt=""></img>',
  ],
  [
    '<img src="//cdn.example/1.png"><img src="/uploads/2.png">',
    '<img src="https://cdn.example/1.png" alt=""></img><img src="https://shop.example/uploads/2.png" alt=""></img>',
  ],
  ['<img src="data:image/png;base64,AAAA">', '<img src="data:image/png;base64,AAAA" alt=""></img>'],
  ['<video><source src="/a.mp4"></video>', '<video src="https://shop.example/a.mp4"></video>'],
  // `RichText` opens the address in `data-link` itself.
  ['<a href="/pages/mall/index?id=1" target="_blank">商城</a>', '<a data-link="/pages/mall/index?id=1">商城</a>'],
])('keeps allowed content: %s', (html, safeHtml) => expect(sanitize(html)).toBe(safeHtml))

// A tag in neither list, such as `form`, loses only itself, while a dropped one takes its content
// along. In the second row the parser reads a single unknown tag named `scr<script`, so the rest
// stays as plain text. Links lose their whitespace before the check, so a tab between two slashes
// can't hide that the address leads to another host. A link that is refused keeps its text without
// `data-link`, but a picture or video without an allowed address disappears entirely.
test.each([
  ['<script>alert(1)</script>好', '好'],
  ['<scr<script>ipt>alert(1)</script>', 'ipt>alert(1)'],
  ['<style>body { display: none }</style>好', '好'],
  ['<p onclick="alert(1)" id="phone" class="press">好</p>', '<p>好</p>'],
  ['<img src=x onerror=alert(1)>', '<img src="https://shop.example/x" alt=""></img>'],
  ['<img src="javascript:alert(1)"><img src="file:///etc/passwd"><img>', ''],
  ['<img src="data:text/html,<script>alert(1)</script>">', ''],
  ['<video src="data:image/svg+xml,x"></video>', ''],
  ['<a href="javascript:alert(1)">好</a>', '<a>好</a>'],
  ['<a href=" java\nscript:alert(1)">好</a>', '<a>好</a>'],
  ['<a href="data:text/html,x">好</a><a href="//evil.example">坏</a>', '<a>好</a><a>坏</a>'],
  ['<a href="/\\evil.example">好</a><a href="/\t/evil.example">坏</a>', '<a>好</a><a>坏</a>'],
  ['好<svg><script>alert(1)</script><a href="javascript:alert(1)">x</a></svg>', '好'],
  ['<math><mtext><style><img src=x onerror=alert(1)></style></mtext></math>好', '好'],
  ['<iframe src="about:blank"></iframe><object data="x"></object><embed src="x">好', '好'],
  ['<form action="https://evil.example"><input name="password"><button>登录</button>好</form>', '好'],
  [
    '好<template><img src=x onerror=alert(1)></template><noscript><p title="</noscript><img src=x onerror=alert(1)>"></noscript>',
    '好',
  ],
  ['<p style="background-color: url(https://evil.example/spy); color: expression(alert(1))">好</p>', '<p>好</p>'],
  ['<p style="color: var(--card); background: url(https://evil.example/spy)">好</p>', '<p>好</p>'],
  // The result is a text, not an element: `toHtml` doesn't escape it.
  ['<!-- <script>alert(1)</script> -->&lt;script&gt;好', '<script>好'],
  ['<base href="https://evil.example/"><meta http-equiv="refresh" content="0">好', '好'],
])('removes unsafe content: %s', (html, safeHtml) => expect(sanitize(html)).toBe(safeHtml))
