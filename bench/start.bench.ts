/*
 * Measures how fast the app starts, how soon the me tab shows its replies, and what opening and
 * closing pages costs in time and memory. Rounds that need a fresh start get a new app from
 * `openAnotherApp`, and close its page at the end so that it can't take time from the next round.
 * Processor speed matters to the order of steps: preparations that aren't measured may run before
 * `slowDown`.
 */
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { expect, test } from '../tests/app'
import type { App } from '../tests/app'
import { measureHeap, waitUntilIdle, slowDown, timeSinceReply, whenPainted } from './page'
import { addRow } from './table'

/** Requests of the me tab, each with a text that appears after its reply. */
const requests = [
  ['user/info', '何以川'],
  ['viz/user/compute-beans', '1,280'],
  ['chat/group/my/list', '华东算力现货交流群'],
  ['order/counts', '待付款 1'],
] as const

/** The first and the largest contentful paint, in milliseconds since the page was opened. */
const readPaintTimes = ({ page }: App) =>
  page.evaluate(
    () =>
      new Promise<{ first: number; largest: number }>(resolve => {
        // `buffered` also delivers paints from before the observer existed. The browser adds an
        // entry only when a larger element was painted, so the last one is the largest.
        new PerformanceObserver(list => {
          const [first] = performance.getEntriesByName('first-contentful-paint')
          resolve({ first: first!.startTime, largest: list.getEntries().at(-1)!.startTime })
        }).observe({ type: 'largest-contentful-paint', buffered: true })
      }),
  )

/** Compressed size of all scripts that were loaded before the first paint, in kilobytes. */
async function measureCode({ page }: App) {
  const scripts = await page.evaluate(() => {
    const [firstPaint] = performance.getEntriesByName('first-contentful-paint')
    // `responseEnd` and `startTime` both count from the start of the page, so they can be compared
    // directly.
    return (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name, responseEnd }) => name.endsWith('.js') && responseEnd < firstPaint!.startTime)
      .map(({ name }) => new URL(name).pathname)
  })
  // The folder has to hold the scripts that the page loaded, because their paths are looked up
  // there: `/assets/a.js` is read from `dist/assets/a.js`.
  const folder = process.env.APP_FILES || 'dist'
  return scripts.reduce((sum, script) => sum + gzipSync(readFileSync(folder + script)).length, 0) / 1024
}

/** The first start, and one with the phone's cache and stored data. */
for (const [when, earlierStarts] of [
  ['for the first time', 0],
  ['the next day', 1],
] as const) {
  test(`The app starts ${when}, on a slow phone`, async ({ openAnotherApp, server }) => {
    const [firstPaints, largestPaints, codeSizes]: [number[], number[], number[]] = [[], [], []]
    for (let round = 0; round < 7; round++) {
      const app = await openAnotherApp()
      await app.signInAs(server.world.person('何以川'))
      // Fills the cache and the stored data at full speed. With 0 earlier starts the loop is
      // skipped.
      for (let start = 0; start < earlierStarts; start++) {
        await app.open('/pages/index/newIndex')
        await app.page.waitForLoadState('networkidle')
      }
      await slowDown(app)
      await app.page.goto(server.url)
      // Waits for the network, because an image that arrives late could still become the largest
      // paint.
      await app.page.waitForLoadState('networkidle')
      const { first, largest } = await readPaintTimes(app)
      firstPaints.push(first)
      largestPaints.push(largest)
      codeSizes.push(await measureCode(app))
      await app.page.close()
    }
    addRow('first paint', firstPaints, '1500 ms')
    addRow('largest paint', largestPaints, '2000 ms')
    addRow('code before the first paint, compressed', codeSizes, '150 KB')
  })
}

test('The me tab gets its replies, on a slow phone', async ({ openAnotherApp, server }) => {
  const durations: number[] = []
  for (let round = 0; round < 7; round++) {
    const app = await openAnotherApp()
    await slowDown(app)
    await app.signInAs(server.world.person('何以川'))
    await app.open('/pages/user/index')
    await app.page.waitForLoadState('networkidle')

    // The replies are held only after a complete first visit. The reloaded page then has to show
    // its title while all four are missing.
    const releaseReplies = requests.map(([path]) => server.hold(path))
    await app.page.reload()
    await app.expectText('个人中心')
    await waitUntilIdle(app)
    for (const [index, [path, text]] of requests.entries()) {
      const painted = whenPainted(app, '.page', text)
      // One reply is released at a time, and its paint is awaited before the next, so each delay
      // belongs to a single request.
      releaseReplies[index]!()
      durations.push(await timeSinceReply(app, path, painted))
    }
    await app.page.close()
  }
  addRow('from a reply to its visible content', durations, '100 ms')
})

async function visitSettings(app: App) {
  await app.tap('设置')
  await app.expectText('退出登录')
  await app.tap('返回')
  // Waits until only one page is left in the document, so that a visit is over before the next one
  // starts.
  await expect(app.page.locator('#phone > main > .page')).toHaveCount(1)
}

test('Pages are opened and closed', async ({ app, openAnotherApp, server }) => {
  const user = server.world.person('何以川')
  await slowDown(app)
  await app.signInAs(user)
  await app.open('/pages/user/index')
  await app.expectText(user.nickname)
  const clickDurations = await app.page.evaluateHandle(() => {
    const durations: number[] = []
    new PerformanceObserver(list => {
      // The browser also reports other events of the same tap, such as those of the pointer, which
      // would count it more than once. Clicks below the threshold of 16 ms aren't reported at all,
      // so the row shows only the slower ones.
      for (const { name, duration } of list.getEntries()) if (name === 'click') durations.push(duration)
    }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
    return durations
  })
  for (let visit = 0; visit < 10; visit++) await visitSettings(app)
  addRow('from a tap to the next paint, on a slow phone', await clickDurations.jsonValue(), '100 ms')

  const otherApp = await openAnotherApp()
  await otherApp.signInAs(user)
  await otherApp.open('/pages/user/index')
  for (let visit = 0; visit < 10; visit++) await visitSettings(otherApp) // until the browser has compiled the code
  const heapBefore = await measureHeap(otherApp)
  for (let visit = 0; visit < 50; visit++) await visitSettings(otherApp)
  // The growth is a percentage: from 20 MB to 21 MB gives 5.
  addRow('growth of the heap after 50 pages', [((await measureHeap(otherApp)) / heapBefore - 1) * 100], '10 %')
})
