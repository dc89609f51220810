import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { expect, test } from '../tests/app'
import type { App } from '../tests/app'
import { heapOf, isIdle, sinceAnswer, slowDown, whenPainted } from './page'
import { tell } from './table'

/** What the me tab shows of each answer. */
const parts = [['user/info', '何以川'], ['viz/user/compute-beans', '1,280'], ['chat/group/my/list', '华东算力现货交流群'], ['order/counts', '待付款 1']] as const

const paintsOf = ({ page }: App) => page.evaluate(() => new Promise<{ first: number, largest: number }>((resolve) => {
  new PerformanceObserver((list) => {
    const [first] = performance.getEntriesByName('first-contentful-paint')
    resolve({ first: first!.startTime, largest: list.getEntries().at(-1)!.startTime })
  }).observe({ type: 'largest-contentful-paint', buffered: true })
}))

/** Of the scripts that stood there when something was painted first. In KB. */
const codeOf = async ({ page }: App) => {
  const scripts = await page.evaluate(() => {
    const [first] = performance.getEntriesByName('first-contentful-paint')
    return (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name, responseEnd }) => name.endsWith('.js') && responseEnd < first!.startTime).map(({ name }) => new URL(name).pathname)
  })
  const files = process.env.APP_FILES || 'dist'
  return scripts.reduce((sum, script) => sum + gzipSync(readFileSync(files + script)).length, 0) / 1024
}

/** What a person sees who opens the app: for the first time, and the next day with what the phone has kept. */
for (const [when, days] of [['for the first time', 1], ['the next day', 2]] as const) {
  test(`The app starts ${when}, four times slower`, async ({ anotherApp, server }) => {
    const [first, largest, code]: [number[], number[], number[]] = [[], [], []]
    for (let time = 0; time < 7; time++) {
      const app = await anotherApp()
      await app.isSignedInAs(server.world.person('何以川'))
      for (let day = 1; day < days; day++) {
        await app.open('/pages/index/newIndex')
        await app.page.waitForLoadState('networkidle')
      }
      await slowDown(app)
      await app.page.goto(server.url)
      await app.page.waitForLoadState('networkidle')
      const paints = await paintsOf(app)
      first.push(paints.first)
      largest.push(paints.largest)
      code.push(await codeOf(app))
      await app.page.close()
    }
    tell('first paint', first, '1500 ms')
    tell('largest paint', largest, '2000 ms')
    tell('code before it, packed', code, '150 KB')
  })
}

test('Answers come on the me tab, four times slower', async ({ anotherApp, server }) => {
  const contents: number[] = []
  for (let time = 0; time < 7; time++) {
    const app = await anotherApp()
    await slowDown(app)
    await app.isSignedInAs(server.world.person('何以川'))
    await app.open('/pages/user/index')
    await app.page.waitForLoadState('networkidle')

    const letGo = parts.map(([path]) => server.hold(path))
    await app.page.reload()
    await app.sees('个人中心')
    await isIdle(app)
    for (const [place, [path, words]] of parts.entries()) {
      const painted = whenPainted(app, '.page', words)
      letGo[place]!()
      contents.push(await sinceAnswer(app, path, painted))
    }
    await app.page.close()
  }
  tell('from an answer to its content on the screen', contents, '100 ms')
})

async function visitSettings(app: App) {
  await app.tap('设置')
  await app.sees('退出登录')
  await app.tap('返回')
  await expect(app.page.locator('#phone > main > .page')).toHaveCount(1)
}

test('Pages are opened and closed', async ({ app, anotherApp, server }) => {
  const person = server.world.person('何以川')
  await slowDown(app)
  await app.isSignedInAs(person)
  await app.open('/pages/user/index')
  await app.sees(person.nickname)
  const waits = await app.page.evaluateHandle(() => {
    const durations: number[] = []
    new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (name === 'click') durations.push(duration)
    }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
    return durations
  })
  for (let time = 0; time < 10; time++) await visitSettings(app)
  tell('from a tap to the next paint, four times slower', await waits.jsonValue(), '100 ms')

  const other = await anotherApp()
  await other.isSignedInAs(person)
  await other.open('/pages/user/index')
  for (let time = 0; time < 10; time++) await visitSettings(other) // the browser compiles what is used often
  const before = await heapOf(other)
  for (let time = 0; time < 50; time++) await visitSettings(other)
  tell('more heap after 50 pages', [(await heapOf(other) / before - 1) * 100], '10 %')
})
