/*
 * Runs links through `findTarget` and compares the result: a page path, an allowed website's URL,
 * or undefined for a refused link.
 */
import { expect, test } from 'vitest'
import { registerRoutes } from '@/platform/pages'
import { findTarget } from './openContentLink'

// `findPage` accepts a full URL only if `findRoute` knows its path, so this page is registered
// before the cases run.
registerRoutes({ '/pages/goods_details/index': { file: '' } }, async () => ({}))
/**
 * The encoded query shows that `pathname + search` passes it on without decoding.
 */
const page = '/pages/goods_details/index?id=3&word=%E5%8D%A1'

test.each([
  [page, page],
  [`orvapp://open${page}`, page],
  [`https://www.orvane.example${page}`, page],
  [`http://www.orvane.example${page}`, page],
  // Not a page of the app, but an allowed website.
  ['https://www.orvane.example/download/', 'https://www.orvane.example/download/'],
  ['orvapp://open/pages/x?a=%E4', undefined], // an incomplete character
  [`https://www.orvane.example.evil.example${page}`, undefined],
  [`https://www.orvane.example@evil.example${page}`, undefined],
  ['javascript:alert(1)//orvapp://open/pages/x', undefined],
])('the link %s opens %s', (link, target) => expect(findTarget(link)).toBe(target))
