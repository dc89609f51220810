import { postsOf } from '../server/world/community'
import { expect, test } from '../tests/app'
import { drag, heapOf, slowDown, watchFrames } from './page'
import { tell } from './table'

test('A feed of 500 cards in two columns, four times slower', async ({ app, server }) => {
  const posts = postsOf(server.world)
  const shown = posts.filter(({ status }) => status === 1)
  for (let place = shown.length; place < 500; place++) posts.push({ ...shown[place % shown.length]!, community_id: 10_000 + place, likedBy: new Set() })
  await app.isSignedInAs(server.world.person('何以川'))
  await app.open('/pages/plant_grass/index')
  const feed = app.screen.getByRole('tabpanel')
  await expect(feed.getByRole('article').first()).toBeVisible()
  const before = await heapOf(app)
  await expect.poll(async () => {
    await feed.evaluate((element) => { element.scrollTop = element.scrollHeight })
    return feed.getByText('到底了').count()
  }, { timeout: 60_000, intervals: [50] }).toBe(1)
  tell('more heap at the end of it', [await heapOf(app) - before], 'MB')

  await slowDown(app)
  const figures = []
  for (let time = 0; time < 7; time++) {
    figures.push(await watchFrames(app, async () => {
      for (let stroke = 0; stroke < 10; stroke++) await drag(app, 1)
    }))
  }
  tell('work of the main thread for a frame while it scrolls', figures.map(({ work }) => work), '3 ms')
  tell('longest frame while it scrolls', figures.map(({ longest }) => longest), '50 ms')
})
