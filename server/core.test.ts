import { afterEach, beforeEach, expect, test } from 'vitest'
import { startServer } from './index'
import type { LocalServer } from './index'
let server: LocalServer
beforeEach(async () => { server = await startServer({ quiet: true }) })
afterEach(() => server.close())
test('x', async () => {
  const r = await fetch(`${server.url}/api/auth/logout`, { method: 'POST' })
  expect(await r.json()).toEqual({})
})
