import { postsOf } from '../server/world/community'
import { test } from '../tests/app'
import { heapOf, whenPainted } from './page'
import { scrollToEnd, tellScrolling } from './scrolling'
import { tell } from './table'

const CARDS = 500

test(`A feed of ${CARDS} cards in two columns, four times slower`, async ({ app, server }) => {
  const posts = postsOf(server.world)
  const shown = posts.filter(({ status }) => status === 1)
  for (let place = shown.length; place < CARDS; place++) posts.push({ ...shown[place % shown.length]!, community_id: 10_000 + place, likedBy: new Set() })
  await app.isSignedInAs(server.world.person('何以川'))
  await app.open('/pages/plant_grass/index')
  await whenPainted(app, 'article', '')
  const before = await heapOf(app)
  await scrollToEnd(app, '[role=tabpanel]', '到底了')
  tell('more heap at the end of it', [await heapOf(app) - before], 'MB')

  await tellScrolling(app)
})

test(`The home tab's feed of ${CARDS} cards, four times slower`, async ({ app, server }) => {
  await app.isSignedInAs(server.world.person('何以川'))
  const { list } = await (await fetch(`${server.url}/api/mixed/list?page=1&limit=45`)).json().then(({ data }) => data as { list: { id: number }[] })
  await app.page.route('**/api/mixed/list?*', (route) => {
    const start = (Number(new URL(route.request().url()).searchParams.get('page')) - 1) * 10
    const cards = Array.from({ length: 10 }, (_, place) => ({ ...list[(start + place) % list.length]!, id: start + place + 1 }))
    return route.fulfill({ json: { status: 200, data: { list: cards, count: CARDS } } })
  })
  await app.open('/pages/index/newIndex')
  await whenPainted(app, 'article', '')
  await scrollToEnd(app, '.scroller', '没有更多了')
  const before = await heapOf(app)

  await tellScrolling(app)
  tell('more heap afterwards', [await heapOf(app) - before], 'MB')
})
