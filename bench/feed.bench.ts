import { postsOf } from '../server/world/community'
import { test } from '../tests/app'
import { heapOf, whenPainted } from './page'
import { scrollToEnd, tellScrolling } from './scrolling'
import { tell } from './table'

test('A feed of 500 cards in two columns, four times slower', async ({ app, server }) => {
  const posts = postsOf(server.world)
  const shown = posts.filter(({ status }) => status === 1)
  for (let place = shown.length; place < 500; place++) posts.push({ ...shown[place % shown.length]!, community_id: 10_000 + place, likedBy: new Set() })
  await app.isSignedInAs(server.world.person('何以川'))
  await app.open('/pages/plant_grass/index')
  await whenPainted(app, 'article', '')
  const before = await heapOf(app)
  await scrollToEnd(app, '[role=tabpanel]', '到底了')
  tell('more heap at the end of it', [await heapOf(app) - before], 'MB')

  await tellScrolling(app)
})
