import type { App } from '../tests/app'

type PageOwner = Pick<App, 'page'>

/** Opens a session of the Chrome DevTools Protocol, for what Playwright itself can't do. */
export const openDevtools = ({ page }: PageOwner) => page.context().newCDPSession(page)

/** Slows the processor down to a quarter, about the speed of a phone. */
export async function slowDown(app: PageOwner) {
  await (await openDevtools(app)).send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

/** Resolves when the main thread has nothing left to do. */
export const waitUntilIdle = ({ page }: App) =>
  page.evaluate(
    () =>
      new Promise(resolve => {
        requestIdleCallback(resolve)
      }),
  )

/** Megabytes in use, after a garbage collection. */
export async function measureHeap(app: App) {
  const devtools = await openDevtools(app)
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  await devtools.detach()
  return usedSize / 2 ** 20
}

/**
 * Resolves with the time at which an element with this text was painted, in milliseconds since 1970. Call it before the
 * text can appear.
 */
export const whenPainted = ({ page }: App, selector: string, text: string) =>
  page.evaluate(
    ([expectedSelector, expectedText]) =>
      new Promise<number>((resolve, reject) => {
        setTimeout(() => reject(new Error(`"${expectedText}" doesn't appear in ${expectedSelector}`)), 30_000)
        requestAnimationFrame(function checkText() {
          // The observer runs after the app's own work for this animation frame, and before the browser paints it.
          new ResizeObserver((_, observer) => {
            observer.disconnect()
            const hasText = [...document.querySelectorAll(expectedSelector!)].some(element =>
              element.textContent!.includes(expectedText!),
            )
            if (!hasText) return requestAnimationFrame(checkText)
            // A message that is posted now arrives after painting.
            const { port1, port2 } = new MessageChannel()
            port1.onmessage = () => resolve(performance.timeOrigin + performance.now())
            port2.postMessage('')
          }).observe(document.documentElement)
        })
      }),
    [selector, text],
  )

/** Milliseconds from the last reply to this request until `painted`, which is a time from `whenPainted`. */
export const timeSinceReply = async ({ page }: App, path: string, painted: Promise<number>) =>
  page.evaluate(
    ([requestPath, paintTime]) => {
      const requests = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
      performance.clearResourceTimings() // the browser records only 250
      const replyTimes = requests
        .filter(({ name }) => name.includes(`/api/${requestPath}`))
        .map(({ responseEnd }) => performance.timeOrigin + responseEnd)
      return paintTime - replyTimes.findLast(time => time <= paintTime)!
    },
    [path, await painted] as const,
  )

/**
 * Measures the animation frames during an action, in milliseconds: the longest one, and the main thread's average
 * `work` per frame.
 */
export async function watchFrames(app: PageOwner, action: () => Promise<unknown>) {
  const devtools = await openDevtools(app)
  await devtools.send('Performance.enable')
  const framesHandle = await app.page.evaluateHandle(() => {
    const frames = { count: 0, longest: 0, isRunning: true }
    let lastTime = performance.now()
    requestAnimationFrame(function countFrame(now) {
      frames.count += 1
      frames.longest = Math.max(frames.longest, now - lastTime)
      lastTime = now
      if (frames.isRunning) requestAnimationFrame(countFrame)
    })
    return frames
  })
  await action()
  const { count, longest } = await framesHandle.evaluate(frames => Object.assign(frames, { isRunning: false }))
  const { metrics } = await devtools.send('Performance.getMetrics')
  await devtools.detach()
  const taskSeconds = metrics.find(({ name }) => name === 'TaskDuration')!.value
  return { longest, work: (taskSeconds * 1000) / count }
}

/** Sends a touch event to the page. `touchEnd` has no position. */
type Touch = (
  type: 'touchStart' | 'touchMove' | 'touchEnd',
  ...position: { x: number; y: number }[]
) => Promise<unknown>

/** Touches the page with one finger. Playwright itself can only tap. */
export async function withFinger(app: PageOwner, move: (touch: Touch) => Promise<unknown>) {
  const devtools = await openDevtools(app)
  await move((type, ...touchPoints) => devtools.send('Input.dispatchTouchEvent', { type, touchPoints }))
  await devtools.detach()
}

/** Taps for as long as a finger does. Playwright's own tap first checks the element, which delays the page. */
export const tapAt = (app: PageOwner, x: number, y: number) =>
  withFinger(app, async touch => {
    await touch('touchStart', { x, y })
    await app.page.waitForTimeout(70)
    await touch('touchEnd')
  })

/** Pulls the page down by 500 pixels. `speed` is in pixels per millisecond. */
export const dragDown = (app: PageOwner, speed: number) =>
  withFinger(app, async touch => {
    const start = performance.now()
    await touch('touchStart', { x: 200, y: 220 }) // below the fixed head of a group chat
    for (let distance = 0; distance < 500;) {
      distance = Math.min(500, (performance.now() - start) * speed)
      await touch('touchMove', { x: 200, y: 220 + distance })
    }
    await touch('touchEnd')
  })
