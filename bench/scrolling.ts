import { expect } from '../tests/app'
import type { App } from '../tests/app'
import { dragDown, slowDown, watchFrames } from './page'
import { addRow } from './table'

const PLAIN_ROWS = Array.from({ length: 600 }, (_, index) => `<li style="height: 80px">${index}</li>`).join('')

/**
 * Opens a list of plain rows. Scrolling it shows the least work that any list needs on this machine at this moment.
 * It has a browser context of its own, because most browsers paint only one page of a window.
 */
async function openPlainList(app: App) {
  const context = await app.page.context().browser()!.newContext()
  const page = await context.newPage()
  await page.setContent(
    `<!doctype html><ul style="height: 844px; margin: 0; overflow: auto; background: #fff">${PLAIN_ROWS}</ul>`,
  )
  await page.evaluate(() => {
    document.querySelector('ul')!.scrollTop = 1e6
  })
  await slowDown({ page })
  return { page, close: () => context.close() }
}

/**
 * Measures scrolling on a slow phone, several times. `speed` is in pixels per millisecond.
 *
 * Don't use a locator between loading the page and this call: with the first one, Playwright starts to listen to
 * touches, and then the page has to handle every movement of the finger.
 */
export async function measureScrolling(app: App, name = 'scrolling', speed = 1) {
  const plainList = await openPlainList(app)
  await slowDown(app)
  const results = []
  for (let round = 0; round < 7; round++) {
    const plainResult = await scroll(plainList, 5, speed)
    const { work, longest } = await scroll(app, 10, speed)
    results.push({ work, longest, ratio: work / plainResult.work })
  }
  await plainList.close()
  addRow(
    `main thread's work per animation frame while ${name}`,
    results.map(({ work }) => work),
    'ms',
  )
  addRow(
    '  compared with a plain list',
    results.map(({ ratio }) => ratio),
    '3 ×',
  )
  addRow(
    `longest animation frame while ${name}`,
    results.map(({ longest }) => longest),
    '50 ms',
  )
}

const scroll = (app: Pick<App, 'page'>, dragCount: number, speed: number) =>
  watchFrames(app, async () => {
    for (let index = 0; index < dragCount; index++) await dragDown(app, speed)
  })

/** Scrolls down until this text appears. */
export const scrollToEnd = (app: App, selector: string, endText: string) =>
  expect
    .poll(
      () =>
        app.page.evaluate(scrollerSelector => {
          const scroller = document.querySelector(scrollerSelector)!
          scroller.scrollTop = scroller.scrollHeight
          return scroller.textContent
        }, selector),
      { timeout: 60_000, intervals: [50] },
    )
    .toContain(endText)
