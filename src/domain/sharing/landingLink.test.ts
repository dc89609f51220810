/*
 * Compares whole links, so the order and encoding of the parameters count too.
 */
import { expect, test } from 'vitest'
import { buildLandingLink } from './landingLink'

test('the link to a listing contains its publisher, the link to a page only its address', () => {
  // The path loses its leading slash, and `options` is the encoded JSON {"uid":7}.
  expect(buildLandingLink({ type: 'buys', id: 12, details: { uid: 7 } }, '/pages/trade/buydetail/index')).toBe(
    '/pages/share/index?id=12&type=buys&path=pages%2Ftrade%2Fbuydetail%2Findex&options=%7B%22uid%22%3A7%7D',
  )
  expect(buildLandingLink({ type: 'index' }, '/pages/market/index')).toBe(
    '/pages/share/index?type=index&path=pages%2Fmarket%2Findex',
  )
})
