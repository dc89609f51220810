import { expect, test } from '../tests/app'
import type { App } from '../tests/app'
import { heapOf, slowDown, whenAnswered, whenPainted } from './page'
import { tell } from './table'

const ME = '/pages/user/index'

/** What the tab shows of each answer. */
const parts = [['user/info', '.page', '何以川'], ['chat/group/my/list', '.page', '华东算力现货交流群'], ['viz/user/compute-beans', '.page', '1280']] as const

const paintsOf = ({ page }: App) => page.evaluate(() => new Promise<[number, number]>((resolve) => {
  new PerformanceObserver(list => resolve([performance.getEntriesByName('first-contentful-paint')[0]!.startTime, list.getEntries().at(-1)!.startTime]))
    .observe({ type: 'largest-contentful-paint', buffered: true })
}))

test('Start with the me tab, four times slower', async ({ anotherApp, server }) => {
  const [first, largest, contents]: number[][] = [[], [], []]
  for (let time = 0; time < 7; time++) {
    const app = await anotherApp()
    await slowDown(app)
    await app.isSignedInAs(server.world.person('何以川'))
    await app.page.goto(server.url + ME, { waitUntil: 'commit' })
    const painted = await Promise.all(parts.map(([, place, words]) => whenPainted(app, place, words)))
    const answered = await Promise.all(parts.map(([path]) => whenAnswered(app, path)))
    contents!.push(Math.max(...painted.map((moment, place) => moment - answered[place]!)))
    await app.page.waitForLoadState('networkidle')
    const paints = await paintsOf(app)
    first!.push(paints[0])
    largest!.push(paints[1])
    await app.page.close()
  }
  tell('first paint', first!, 1500)
  tell('largest paint', largest!, 2000)
  tell('an answer to its content on the screen', contents!, 100)
})
