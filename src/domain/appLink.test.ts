import { beforeEach, expect, test, vi } from 'vitest'
import { readAppLink } from './appLink'

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

test.each([
  ['orvapp://open/pages/goods_details/index?id=12&type=1', '/pages/goods_details/index?id=12&type=1'],
  ['ORVAPP://open/pages%2Fgoods_details%2Findex?id=3', '/pages/goods_details/index?id=3'],
  ['orvapp://open/pages/user/index', '/pages/user/index'],
  ['orvapp://open/pages/x?word=%E5%8D%A1%26a%3D1&code=ab==', '/pages/x?word=%E5%8D%A1%26a%3D1&code=ab%3D%3D'],
  ['orvapp://open/pages/x?=2&alone&a=1', '/pages/x?a=1'], // skips parameters without a name or without "="
  ['orvapp://share?path=pages%2Fgoods_details%2Findex&options=%7B%22id%22%3A5%7D', '/pages/goods_details/index?id=5'],
  // Earlier app versions wrote too many quotation marks.
  [
    'orvapp://share?path=pages%2Fx%3Fa%3D1&options=%7B%22name%22%3A%22%5C%22A100%5C%22%22%7D%22',
    '/pages/x?a=1&name=A100',
  ],
  ['orvapp://share?path=pages%2Fx&options=broken', '/pages/x'],
  ['https://example.com/open/pages/x', undefined],
  ['javascript:alert(1)//orvapp://open/pages/x', undefined],
])('%s opens %s', (link, url) => expect(readAppLink(link)).toBe(url))

test.each(['orvapp://x=pages/user/index', 'orvapp://open/pages/x?a=%E4'])('rejects the malformed link %s', link =>
  expect(() => readAppLink(link)).toThrow(),
)
