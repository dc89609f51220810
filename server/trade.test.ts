import { afterEach, beforeEach, expect, test } from 'vitest'
import { createTestClient } from './createTestClient'
import { startServer } from './index'
import type { LocalServer } from './index'
import { findListing, listingCommentsOf } from './world/trade'

let server: LocalServer
beforeEach(async () => {
  server = await startServer({ quiet: true })
})
afterEach(() => server.close())

// Listings in the seed data: 101 and 113 belong to 何以川, 113 is under review, 103 is featured and belongs to
// 唐师傅数码. 陈屿 is a paying member.

/** Returns a function that sends requests as this user, or as a visitor. */
function clientFor(name?: string) {
  const call = createTestClient(server, name && server.world.signIn(server.world.person(name)).token)
  return (method: 'GET' | 'POST', path: string, fields?: object) => call(method, `second/hand/${path}`, fields)
}

test('only the owner can see a listing under review, and only owners can unlist or delete their listings', async () => {
  const [owner, other] = [clientFor('何以川'), clientFor('顾南')]
  expect((await owner('GET', 'my/product/detail', { id: 113 })).data.review_status).toBe(0)
  for (const reply of [
    await other('GET', 'home/product/detail', { id: 113 }),
    await other('GET', 'my/product/detail', { id: 113 }),
    await other('POST', 'my/product/status', { id: 101, status: 2 }), // unlists it
    await other('GET', 'my/product/del', { id: 101 }),
  ])
    expect(reply.status).toBe(400)
  expect(findListing(server.world, 'product', 101)!.on_shelf).toBe(true)
})

test('shows the phone number of a featured listing only to paying members, or to all signed-in users if the operators allow it, and never in lists', async () => {
  const getVisiblePhones = async () =>
    Promise.all(
      [clientFor(), clientFor('顾南'), clientFor('陈屿'), clientFor('唐师傅数码')].map(
        async call => (await call('GET', 'home/product/detail', { id: 103 })).data.phone,
      ),
    )
  expect(await getVisiblePhones()).toEqual(['', '', '13692250167', '13692250167'])
  server.world.config.index_recommend_product = 0 // the operators allow it
  expect(await getVisiblePhones()).toEqual(['', ...Array.from({ length: 3 }, () => '13692250167')])
  expect(JSON.stringify(await clientFor('陈屿')('GET', 'home/product/lst', { limit: 100 }))).not.toContain(
    '13692250167',
  )
})

test('an edited listing is reviewed again, and hidden until then; an unlisted one stays unlisted', async () => {
  const owner = clientFor('何以川')
  const { data } = await owner('GET', 'my/product/detail', { id: 101 })
  const { status } = await owner('POST', 'my/product/save', { ...data, title: '全新标题' })
  expect(status).toBe(200)
  const titles = async () =>
    ((await clientFor()('GET', 'home/product/lst', { title: '全新', limit: 50 })).data.list as { title: string }[]).map(
      ({ title }) => title,
    )
  expect(await titles()).toEqual([])
  const listing = findListing(server.world, 'product', 101)!
  listing.review_status = 1 // approved
  expect(await titles()).toEqual(['全新标题'])
  listing.on_shelf = false
  await owner('POST', 'my/product/save', { ...data, title: '更新的标题' })
  expect(listing).toMatchObject({ title: '更新的标题', on_shelf: false })
})

test("names a listing's first mistake; wishes need neither condition nor price, rentals no condition", async () => {
  const owner = clientFor('何以川')
  const { data: listing } = await owner('GET', 'my/product/detail', { id: 101 })
  const withoutCondition = { quality: '', situation: '' }
  for (const [kind, changes, message] of [
    ['product', { title: ' ', phone: '' }, '请填写商品标题'],
    ['wanttobuy', { desc: '' }, '请填写求购商品描述'],
    ['product', { category_id: '' }, '请选择商品分类'],
    ['product', { city: '', price: '' }, '请选择城市'],
    ['product', withoutCondition, '请选择商品成色'],
    ['product', { price: '' }, '请填写商品价格'],
    ['product', { phone: '1370571', validity_time: '' }, '请输入正确的手机号码'],
    ['wanttobuy', { validity_time: '明天' }, '请选择截止日期'],
    ['product', { ...withoutCondition, category_id: 44 }, '发布成功，请等待审核'], // 44: rentals
    ['wanttobuy', { ...withoutCondition, price: '' }, '发布成功，请等待审核'],
  ] as const) {
    expect(await owner('POST', `my/${kind}/save`, { ...listing, id: '', ...changes })).toMatchObject({ message })
  }
})

test("a like of a comment tells its author once, and the author's own like tells nobody", async () => {
  const { world } = server
  const author = world.person('顾南')
  const comment = listingCommentsOf(world).find(({ uid }) => uid === author.uid)!
  const like = async (name: string, typ: 0 | 1) => {
    const call = createTestClient(server, world.signIn(world.person(name)).token)
    await call('POST', `like/add/${comment.id}`, { typ, pk_type: 0 }) // 0: a comment
  }
  const countBefore = world.notices.length
  await like('陈屿', 1)
  await like('陈屿', 1)
  await like('顾南', 1)
  expect(world.notices.slice(countBefore)).toMatchObject([
    { uid: author.uid, comment_id: comment.id, reply_uid: world.person('陈屿').uid, is_like: 1 }, // 1: by the author
  ])
  await like('陈屿', 0)
  expect([...comment.liked.uids]).toEqual([author.uid])
})
