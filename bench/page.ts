import type { App } from '../tests/app'

/** Reads what only the browser's own tools can tell. */
export const devtoolsOf = ({ page }: App) => page.context().newCDPSession(page)

/** A phone is about four times slower than a desk's machine. */
export async function slowDown(app: App) {
  await (await devtoolsOf(app)).send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

/** In MB, without what can be thrown away. */
export async function heapOf(app: App) {
  const devtools = await devtoolsOf(app)
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  await devtools.detach()
  return usedSize / 2 ** 20
}

/** When words stood on the screen, in ms since 1970. To be called before they are expected. */
export async function whenPainted({ page }: App, place: string, words: string) {
  const painted = await page.waitForFunction(([selector, text]) => {
    if (![...document.querySelectorAll(selector!)].some(element => element.textContent!.includes(text!))) return 0
    // This runs before a frame is drawn, and a message posted now arrives after it.
    return new Promise<number>((resolve) => {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => resolve(performance.timeOrigin + performance.now())
      port2.postMessage('')
    })
  }, [place, words], { polling: 'raf' })
  return painted.jsonValue()
}

/** When the last answer to this call was there, in ms since 1970. */
export const whenAnswered = ({ page }: App, path: string) => page.evaluate(asked =>
  performance.timeOrigin + (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
    .findLast(({ name }) => name.includes(`/api/${asked}`))!.responseEnd, path)
