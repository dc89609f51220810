import { expect, test } from '../tests/app'
import type { App } from '../tests/app'
import { buildParts } from './buildParts'
import { devtoolsOf, isIdle, sinceAnswer, slowDown, watchFrames, whenPainted } from './page'
import { tell } from './table'

const COUNT = 5000

/** Each day as the server writes it: open, close, low, high. */
const rows = Array.from({ length: COUNT }, (_, place) => {
  const open = 100_000 + place * 20 + place * 7919 % 3000
  return [open, open + place * 104_729 % 1600 - 800, open - 1200, open + 1200]
})
const days = rows.map((_, place) => new Date(Date.UTC(2013, 0, place + 1)).toISOString().slice(0, 10))

/** A finger draws the candles to and fro. */
async function drag(app: App) {
  const devtools = await devtoolsOf(app)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number, y: number }[]) => devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: 60, y: 250 })
  for (let step = 0; step < 100; step++) await touch('touchMove', { x: 60 + (step % 50) * 5, y: 250 })
  await touch('touchEnd')
  await devtools.detach()
}

test(`A chart of ${COUNT} candles, four times slower`, async ({ app }) => {
  await slowDown(app)
  let letGo = () => {}
  await app.page.route('**/candles?*', async (route) => {
    await new Promise<void>((resolve) => { letGo = resolve })
    await route.fulfill({ json: { status: 200, data: { chart: { categories: days, series: [{ data: rows }] } } } })
  })
  await app.open('/pages/trends/index')
  const waits: number[] = []
  for (const category of ['内存', '硬盘', 'CPU', '网卡', 'GPU']) {
    await app.tap(category)
    await expect(app.page.locator('canvas')).toHaveCount(0)
    await app.page.waitForTimeout(300)
    await isIdle(app)
    const painted = whenPainted(app, 'canvas', '')
    letGo()
    waits.push(await sinceAnswer(app, 'viz/market/categories', painted))
  }
  tell('from the answer to the candles on the screen', waits, '400 ms')

  const frames = []
  for (let time = 0; time < 7; time++) frames.push(await watchFrames(app, () => drag(app)))
  tell('work of the main thread for a frame while they are dragged', frames.map(({ work }) => work), '8 ms')

  await app.page.evaluate(await buildParts())
  tell('a new price', await app.page.evaluate(([prices, times]) => {
    const canvas = document.querySelector('canvas')!
    const chart = new parts.CandleChart(canvas.getContext('2d')!)
    const candles = prices.map(([open, close, low, high], place) => ({ time: times[place]!, open: open!, close: close!, low: low!, high: high! }))
    chart.resize(368, 218, 2)
    chart.show(candles)
    return Array.from({ length: 20 }, (_, time) => {
      const start = performance.now()
      chart.show([...candles.slice(0, -1), { ...candles.at(-1)!, close: 200_000 + time }], { sameRange: true })
      return performance.now() - start
    })
  }, [rows, days] as const), '16 ms')
})
