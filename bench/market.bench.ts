/*
 * Measures the price chart with many candles: how soon it appears after its reply, how much work
 * it takes to drag, and how long one new price takes to draw. The first two use the app's own
 * chart, with the candle replies replaced and held back. The last uses another `CandleChart`,
 * taken from the bundle, on the canvas of the same page.
 */
import { expect, test } from '../tests/app'
import type { App } from '../tests/app'
import { buildAppModules } from './buildAppModules'
import { slowDown, timeSinceReply, withFinger, waitUntilIdle, watchFrames, whenPainted } from './page'
import { addRow } from './table'

const CANDLE_COUNT = 5000

/** One row per day, as the server sends it: open, close, low, high. */
const rows = Array.from({ length: CANDLE_COUNT }, (_, index) => {
  // For index 1, the row is 101,939, 101,868, 100,739 and 103,139. The close stays within 800 of
  // the open, so low and high enclose both.
  const open = 100_000 + index * 20 + ((index * 7919) % 3000)
  return [open, open + ((index * 104_729) % 1600) - 800, open - 1200, open + 1200]
})
const days = rows.map((_, index) => new Date(Date.UTC(2013, 0, index + 1)).toISOString().slice(0, 10))

/** Drags the chart to the right and back, twice. */
const dragChart = (app: App) =>
  withFinger(app, async touch => {
    await touch('touchStart', { x: 60, y: 250 })
    // x goes from 60 to 305 in steps of 5, and at step 50 it jumps back to 60 and starts again.
    for (let step = 0; step < 100; step++) await touch('touchMove', { x: 60 + (step % 50) * 5, y: 250 })
    await touch('touchEnd')
  })

test(`A chart of ${CANDLE_COUNT} candles, on a slow phone`, async ({ app }) => {
  await slowDown(app)
  // Each request for candles puts its own `resolve` here, and its reply waits until the loop below
  // calls it.
  let releaseReply = () => {}
  await app.page.route('**/candles?*', async route => {
    await new Promise<void>(resolve => {
      releaseReply = resolve
    })
    await route.fulfill({ json: { status: 200, data: { chart: { categories: days, series: [{ data: rows }] } } } })
  })
  await app.open('/pages/trends/index')
  const durations: number[] = []
  for (const category of ['内存', '硬盘', 'CPU', '网卡', 'GPU']) {
    await app.tap(category)
    await expect(app.page.locator('canvas')).toHaveCount(0)
    await app.page.waitForTimeout(300)
    // The work for the tap itself has to be over before the reply arrives, or it would count as
    // drawing.
    await waitUntilIdle(app)
    const painted = whenPainted(app, 'canvas', '')
    releaseReply()
    durations.push(await timeSinceReply(app, 'viz/market/categories', painted))
  }
  addRow('from the reply to the visible candles', durations, '400 ms')

  const drags = []
  for (let round = 0; round < 7; round++) drags.push(await watchFrames(app, () => dragChart(app)))
  addRow(
    "main thread's work per animation frame while dragging",
    drags.map(({ work }) => work),
    '8 ms',
  )

  await app.page.evaluate(await buildAppModules())
  addRow(
    'drawing a new price',
    await app.page.evaluate(
      ([prices, times]) => {
        const canvas = document.querySelector('canvas')!
        const chart = new appModules.CandleChart(canvas.getContext('2d')!)
        const candles = prices.map(([open, close, low, high], index) => ({
          time: times[index]!,
          open: open!,
          close: close!,
          low: low!,
          high: high!,
        }))
        chart.resize(368, 218, 2)
        chart.show(candles)
        return Array.from({ length: 20 }, (_, round) => {
          const start = performance.now()
          // Each round passes a new array with another last price. Copying the 5,000 candles is
          // part of the measured time.
          chart.show([...candles.slice(0, -1), { ...candles.at(-1)!, close: 200_000 + round }], { keepsPosition: true })
          return performance.now() - start
        })
      },
      [rows, days] as const,
    ),
    '16 ms',
  )
})
