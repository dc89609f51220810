import type { App } from '../tests/app'

type Shown = Pick<App, 'page'>

/** Reads what only the browser's own tools can tell. */
export const devtoolsOf = ({ page }: Shown) => page.context().newCDPSession(page)

/** A phone is about four times slower than a desk's machine. */
export async function slowDown(app: Shown) {
  await (await devtoolsOf(app)).send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

/** Nothing is left to do for now. */
export const isIdle = ({ page }: App) => page.evaluate(() => new Promise((resolve) => { requestIdleCallback(resolve) }))

/** In MB, without what can be thrown away. */
export async function heapOf(app: App) {
  const devtools = await devtoolsOf(app)
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  await devtools.detach()
  return usedSize / 2 ** 20
}

/** When words stood on the screen, in ms since 1970. To be called before they are expected. */
export const whenPainted = ({ page }: App, place: string, words: string) => page.evaluate(([selector, text]) => new Promise<number>((resolve, reject) => {
  setTimeout(() => reject(new Error(`"${text}" doesn't come in ${selector}`)), 30_000)
  requestAnimationFrame(function look() {
    // It is heard when all others have done their part for this frame, and before that is drawn.
    new ResizeObserver((_, layout) => {
      layout.disconnect()
      if (![...document.querySelectorAll(selector!)].some(element => element.textContent!.includes(text!))) return requestAnimationFrame(look)
      // A message posted now arrives after it.
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => resolve(performance.timeOrigin + performance.now())
      port2.postMessage('')
    }).observe(document.documentElement)
  })
}), [place, words])

/** From the answer to this call until it was painted. In ms. */
export const sinceAnswer = async ({ page }: App, path: string, painted: Promise<number>) => page.evaluate(([asked, end]) => {
  const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
  performance.clearResourceTimings() // the browser notes 250, and then no more
  return end - answers.filter(({ name }) => name.includes(`/api/${asked}`))
    .map(({ responseEnd }) => performance.timeOrigin + responseEnd)
    .findLast(answered => answered <= end)!
}, [path, await painted] as const)

/** The frames of the screen while something happens, and the main thread's work for them. In ms. */
export async function watchFrames(app: Shown, happens: () => Promise<unknown>) {
  const devtools = await devtoolsOf(app)
  await devtools.send('Performance.enable')
  const watch = await app.page.evaluateHandle(() => {
    const watched = { count: 0, longest: 0, running: true }
    let last = performance.now()
    requestAnimationFrame(function look(now) {
      watched.count += 1
      watched.longest = Math.max(watched.longest, now - last)
      last = now
      if (watched.running) requestAnimationFrame(look)
    })
    return watched
  })
  await happens()
  const { count, longest } = await watch.evaluate(watched => Object.assign(watched, { running: false }))
  const { metrics } = await devtools.send('Performance.getMetrics')
  await devtools.detach()
  return { longest, work: metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000 / count }
}

/** A finger rests on a place for as long as fingers do. Playwright's own tap first looks what lies there, and the page waits. */
export async function tapAt(app: Shown, x: number, y: number) {
  const devtools = await devtoolsOf(app)
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] })
  await app.page.waitForTimeout(70)
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await devtools.detach()
}

/** A finger draws the list down by 500 px, so many of them in a millisecond. It begins below the head of a group. */
export async function drag(app: Shown, pace: number) {
  const devtools = await devtoolsOf(app)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number, y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  const start = performance.now()
  await touch('touchStart', { x: 200, y: 220 })
  for (let way = 0; way < 500;) {
    way = Math.min(500, (performance.now() - start) * pace)
    await touch('touchMove', { x: 200, y: 220 + way })
  }
  await touch('touchEnd')
  await devtools.detach()
}
