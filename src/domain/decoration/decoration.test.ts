import { beforeEach, expect, test, vi } from 'vitest'
import type { DecorationBlock, DecorationLayout } from '@/api/decoration'
import { feedback, modals } from '@/platform/feedback'
import { navigation, registerRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { getSoldShare } from './getSoldShare'
import { storeFooter, readLayout } from './layout'
import { merPath, openLink } from './openLink'
import { getBoxStyle, readBlockLink, toHttps, readSettings } from './settings'

const layoutWith = (fields: Partial<DecorationLayout>): DecorationLayout => ({
  id: 5,
  title: '',
  is_bg_color: 0,
  color_picker: '',
  is_bg_pic: 0,
  bg_pic: '',
  bg_tab_val: 0,
  value: {},
  ...fields,
})
const block = (name: string) => ({ name })

beforeEach(() => {
  registerRoutes(
    { '/pages/goods': { file: '', query: ['id', 'mer_id'] }, '/pages/plain': { file: '' } },
    async () => ({}),
  )
  vi.spyOn(navigation, 'push').mockResolvedValue()
})

test('sorts blocks by their keys as texts, and stores the footer instead of showing it as a block', () => {
  const layout = layoutWith({
    value: {
      2: block('news'),
      10: block('menus'),
      1: block('coupon'),
      3: { name: 'pageFoot', status: { status: 1 }, menuList: [null, { link: '/pages/order_addcart/order_addcart' }] },
    },
  })
  const did = layout.id
  expect(readLayout(layout).blocks).toEqual([
    { name: 'coupon', did },
    { name: 'menus', did },
    { name: 'news', did },
  ])
  storeFooter(layout)
  expect(storage.get('FOOTER_BAR')).toBe(true)
  expect(storage.get('FOOTER_ADDCART')).toBe(1) // the cart's position in `menuList`
})

test('a page without a background colour has that of the main page; the URL of a background picture is escaped', () => {
  const mainLayout = readLayout(
    layoutWith({ is_bg_color: 1, color_picker: '#EEE', is_bg_pic: 1, bg_pic: 'a"),url(b.png' }),
  )
  expect(mainLayout.backgroundStyle).toMatchObject({
    backgroundColor: '#EEE',
    backgroundImage: 'url("a\\"),url(b.png")',
  })
  expect(readLayout(layoutWith({}), mainLayout).backgroundStyle).toEqual({ backgroundColor: '#EEE' })
})

test('ignores settings that are missing or have another form, and loads pictures over https', () => {
  const settings = readSettings({
    name: 'x',
    mbConfig: { val: '10' },
    prConfig: 'wide',
    bgStyle: { type: 0 },
    bgColor: { color: [{ item: '#FFF' }] },
    titleShow: { val: 0 },
  } as DecorationBlock)
  // `mbConfig` is the margin above in pixels, and 50 of them are 1 rem. `prConfig` is the margin at the sides.
  // `bgStyle` 0 means square corners.
  expect(getBoxStyle(settings)).toEqual({
    marginTop: '0.2rem',
    marginInline: undefined,
    borderRadius: '0',
    background: '#FFF',
  })
  expect(settings.shows('titleShow')).toBe(false)
  expect(settings.shows('priceShow')).toBe(true)
  expect(settings.rows('picStyle', 'picList')).toEqual([])
  const incomplete = readSettings({
    name: 'x',
    swiperConfig: { list: [null, {}, { img: 'a.png' }, { title: '名' }] },
    goodsList: { list: [{}, { product_id: 7 }, { product_id: 7 }] },
  })
  // Empty rows and repeated products are left out.
  expect(incomplete.links('swiperConfig')).toHaveLength(2)
  expect(incomplete.pictures('swiperConfig')).toHaveLength(1)
  expect(incomplete.products('goodsList')).toHaveLength(1)
  expect(readBlockLink({ img: 'http://a/b.png', info: [{ value: '名' }, { value: '/x' }] })).toEqual({
    picture: 'https://a/b.png',
    title: '名',
    link: '/x',
  })
  expect(toHttps('https://a/?from=http://b')).toBe('https://a/?from=http://b')
})

test.each([
  ['/pages/goods?id=7', '3', '/pages/goods?id=7&mer_id=3'],
  ['/pages/goods', '3', '/pages/goods?mer_id=3'],
  ['/pages/goods?mer_id=1', '3', '/pages/goods?mer_id=1'],
  ['/pages/plain', '3', '/pages/plain'], // this page's query has no `mer_id`
  ['/pages/goods', '', '/pages/goods'],
])('the link %s on the page of store %j leads to %s', (link, merId, openedLink) =>
  expect(merPath(link, merId)).toBe(openedLink),
)

test("an operator's link opens pages of the app. For other websites, users can only copy the URL", () => {
  openLink('')
  openLink('/pages/plain')
  expect(navigation.push).toHaveBeenCalledExactlyOnceWith('/pages/plain')
  // `linkChat` is a word that only the block `pictureCube` understands.
  for (const link of ['javascript:alert(1)', 'linkChat']) {
    feedback.toast = undefined
    openLink(link)
    expect(feedback.toast).toMatchObject({ title: '链接不安全，已拦截' })
  }
  openLink('https://evil.example/')
  expect(modals).toMatchObject([{ options: { content: 'https://evil.example/', confirmText: '复制网址' } }])
  expect(navigation.push).toHaveBeenCalledOnce()
})

test.each([
  [1, 2, 1 / 3],
  [0, 5, 0],
  [4, 0, 1],
])('share of %i sold pieces if %i are left', (sales, stock, share) => expect(getSoldShare(sales, stock)).toBe(share))
