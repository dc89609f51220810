/*
 * Measures long feeds: how much the heap grows, and how smoothly they scroll. The community feed
 * gets its extra posts in the server's world, while the home tab's replies are made up by a route
 * in the browser. `scrollToEnd` has to come before `measureScrolling`, which pulls the content
 * down and so needs cards above the visible ones.
 */
import { isPublished, postsOf } from '../server/world/community'
import { test } from '../tests/app'
import { measureHeap, whenPainted } from './page'
import { measureScrolling, scrollToEnd } from './scrolling'
import { addRow } from './table'

const CARD_COUNT = 500

test(`A feed of ${CARD_COUNT} posts in two columns, on a slow phone`, async ({ app, server }) => {
  const posts = postsOf(server.world)
  const publishedPosts = posts.filter(isPublished)
  for (let index = publishedPosts.length; index < CARD_COUNT; index++) {
    // The copy is shallow, so it needs its own `likedBy`: a shared set would give a like to all
    // copies of a post.
    posts.push({ ...publishedPosts[index % publishedPosts.length]!, community_id: 10_000 + index, likedBy: new Set() })
  }
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/plant_grass/index')
  await whenPainted(app, 'article', '')
  const heapBefore = await measureHeap(app)
  await scrollToEnd(app, '[role=tabpanel]', '到底了')
  addRow('growth of the heap until the end of the feed', [(await measureHeap(app)) - heapBefore], 'MB')

  await measureScrolling(app)
})

test(`The home tab's feed of ${CARD_COUNT} cards, on a slow phone`, async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  const reply = await fetch(`${server.url}/api/mixed/list?page=1&limit=45`)
  const { data } = (await reply.json()) as { data: { list: { id: number }[] } }
  // Repeats the server's cards with new ids. A page has ten.
  await app.page.route('**/api/mixed/list?*', route => {
    const page = Number(new URL(route.request().url()).searchParams.get('page'))
    // Page 3 starts at 20 and gets the ids 21 to 30. The content starts again when `data.list`
    // runs out.
    const start = (page - 1) * 10
    const cards = Array.from({ length: 10 }, (_, index) => ({
      ...data.list[(start + index) % data.list.length]!,
      id: start + index + 1,
    }))
    return route.fulfill({ json: { status: 200, data: { list: cards, count: CARD_COUNT } } })
  })
  await app.open('/pages/index/newIndex')
  await whenPainted(app, 'article', '')
  await scrollToEnd(app, '.scroller', '没有更多了')
  // Unlike the first test, this one reads the heap at the end of the feed, so loading the cards
  // isn't part of the growth.
  const heapBefore = await measureHeap(app)

  await measureScrolling(app)
  addRow('growth of the heap while scrolling', [(await measureHeap(app)) - heapBefore], 'MB')
})
