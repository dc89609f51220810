import { afterEach, beforeEach, expect, test } from 'vitest'
import { startServer } from './index'
import type { LocalServer } from './index'
import type { JsonObject } from './routes'
import { findListing } from './world/trade'

let server: LocalServer
beforeEach(async () => { server = await startServer({ quiet: true }) })
afterEach(() => server.close())

// Listings in the seed data: 101 and 113 belong to 何以川, 113 is under review, 103 is featured and belongs to 唐师傅数码. 陈屿 is a paying member.

/** Returns a function that sends requests as this user, or as a visitor. */
function clientFor(name?: string) {
  const token = name && server.world.signIn(server.world.person(name)).token
  return async (method: 'GET' | 'POST', path: string, fields: Record<string, unknown> = {}) => {
    const query = method === 'GET' ? `?${new URLSearchParams(fields as Record<string, string>)}` : ''
    const response = await fetch(`${server.url}/api/second/hand/${path}${query}`, {
      method,
      headers: { 'content-type': 'application/json', ...token && { 'X-Token': `Bearer ${token}` } },
      body: method === 'GET' ? undefined : JSON.stringify(fields),
    })
    return await response.json() as { status: number, message: string, data: JsonObject }
  }
}

test('only the owner can see a listing under review, and only owners can unlist or delete their listings', async () => {
  const [owner, other] = [clientFor('何以川'), clientFor('顾南')]
  expect((await owner('GET', 'my/product/detail', { id: 113 })).data.review_status).toBe(0)
  for (const reply of [
    await other('GET', 'home/product/detail', { id: 113 }),
    await other('GET', 'my/product/detail', { id: 113 }),
    await other('POST', 'my/product/status', { id: 101, status: 2 }), // unlists it
    await other('GET', 'my/product/del', { id: 101 }),
  ]) expect(reply.status).toBe(400)
  expect(findListing(server.world, 'product', 101)!.on_shelf).toBe(true)
})

test('shows the phone number of a featured listing only to paying members, or to all signed-in users if the operators allow it, and never in lists', async () => {
  const getVisiblePhones = async () => Promise.all([clientFor(), clientFor('顾南'), clientFor('陈屿'), clientFor('唐师傅数码')].map(async call => (await call('GET', 'home/product/detail', { id: 103 })).data.phone))
  expect(await getVisiblePhones()).toEqual(['', '', '13692250167', '13692250167'])
  server.world.config.index_recommend_product = 0 // the operators allow it
  expect(await getVisiblePhones()).toEqual(['', ...Array.from({ length: 3 }, () => '13692250167')])
  expect(JSON.stringify(await clientFor('陈屿')('GET', 'home/product/lst', { limit: 100 }))).not.toContain('13692250167')
})

test('an edited listing is reviewed again, and hidden until then; an unlisted one stays unlisted', async () => {
  const owner = clientFor('何以川')
  const { data } = await owner('GET', 'my/product/detail', { id: 101 })
  const { status } = await owner('POST', 'my/product/save', { ...data, title: '全新标题' })
  expect(status).toBe(200)
  const titles = async () => ((await clientFor()('GET', 'home/product/lst', { title: '全新', limit: 50 })).data.list as { title: string }[]).map(({ title }) => title)
  expect(await titles()).toEqual([])
  const listing = findListing(server.world, 'product', 101)!
  listing.review_status = 1 // approved
  expect(await titles()).toEqual(['全新标题'])
  listing.on_shelf = false
  await owner('POST', 'my/product/save', { ...data, title: '更新的标题' })
  expect(listing).toMatchObject({ title: '更新的标题', on_shelf: false })
})
