import { expect, test, vi } from 'vitest'
import { registerRoutes } from '@/platform/pages'
import { buildAppLink, getSharedAddress } from './sharedLink'

registerRoutes({ '/pages/trade/goodsdetail/index': { file: '' }, '/pages/share/index': { file: '' } }, async () => ({}))
const path = 'pages/trade/goodsdetail/index'
const invalidJson = '{"uid":5'

test.each([
  {
    title: 'a listing with its publisher',
    shared: { type: 'goods', id: '12', path, options: '{"id":12,"uid":5}' },
    appQuery: '?uid=5&id=12',
    pageQuery: '?id=12&uid=5',
  },
  {
    title: 'options in quotation marks',
    shared: { type: 'buys', id: '7', path, options: ` '{"title":"a&b"}' ` },
    appQuery: '?title=a%26b&id=7',
    pageQuery: '?title=a%26b&id=7',
  },
  {
    title: 'an option without a value, which only the address leaves out',
    shared: { type: 'goods', id: '7', path, options: '{"uid":null}' },
    appQuery: '?uid=null&id=7',
    pageQuery: '?id=7',
  },
  {
    title: "options that can't be read",
    shared: { type: 'buys', id: '7', path, options: invalidJson },
    appQuery: `?options=${encodeURIComponent(invalidJson)}&id=7`,
    pageQuery: '?id=7',
  },
  {
    title: "a record that isn't a listing",
    shared: { type: 'sps', id: '3', path },
    appQuery: '?id=3',
    pageQuery: '?id=3',
  },
  {
    title: "a record that isn't a listing, without its id",
    shared: { type: 'sps', path },
    appQuery: '',
    pageQuery: '',
  },
  { title: 'a page', shared: { type: 'index', path }, appQuery: '', pageQuery: '' },
])('$title: builds the link into the installed app, and the address in this app', ({ shared, appQuery, pageQuery }) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  expect(buildAppLink(shared)).toBe(`orvapp://open/${path}${appQuery}`)
  expect(getSharedAddress(shared)).toBe(`/${path}${pageQuery}`)
})

// The last one is the landing page itself.
test.each([undefined, 'pages/none', '//evil.example', 'pages/share/index'])('opens no page for a link to %s', path =>
  expect(getSharedAddress({ type: 'goods', path })).toBeUndefined(),
)

test('builds no app link if the shared link names no page', () => expect(buildAppLink({ type: 'index' })).toBe(''))
