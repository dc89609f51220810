import { expect, test, vi } from 'vitest'
import { registerRoutes } from '@/platform/pages'
import { buildAppLink, getSharedAddress } from './sharedLink'

registerRoutes({ '/pages/trade/goodsdetail/index': { file: '' }, '/pages/share/index': { file: '' } }, async () => ({}))
const path = 'pages/trade/goodsdetail/index'
const invalidJson = '{"uid":5'

test.each([
  ['a listing with its publisher', { type: 'goods', id: '12', path, options: '{"id":12,"uid":5}' }, '?uid=5&id=12', '?id=12&uid=5'],
  ['options in quotation marks', { type: 'buys', id: '7', path, options: ` '{"title":"a&b"}' ` }, '?title=a%26b&id=7', '?title=a%26b&id=7'],
  ['a value that is missing', { type: 'goods', id: '7', path, options: '{"uid":null}' }, '?uid=null&id=7', '?id=7'],
  ['options that can\'t be read', { type: 'buys', id: '7', path, options: invalidJson }, `?options=${encodeURIComponent(invalidJson)}&id=7`, '?id=7'],
  ['another record', { type: 'sps', id: '3', path }, '?id=3', '?id=3'],
  ['another record without its number', { type: 'sps', path }, '', ''],
  ['a page', { type: 'index', path }, '', ''],
])('%s', (_, shared, appQuery, pageQuery) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  expect(buildAppLink(shared)).toBe(`orvapp://open/${path}${appQuery}`)
  expect(getSharedAddress(shared)).toBe(`/${path}${pageQuery}`)
})

test.each([undefined, 'pages/none', '//evil.example', 'pages/share/index'])('opens no page for a link to %s', path => expect(getSharedAddress({ type: 'goods', path })).toBeUndefined())

test('builds no app link if the shared link names no page', () => expect(buildAppLink({ type: 'index' })).toBe(''))
