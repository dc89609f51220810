import { expect } from '../tests/app'
import type { App } from '../tests/app'
import { drag, slowDown, watchFrames } from './page'
import { tell } from './table'

const ROWS = Array.from({ length: 600 }, (_, place) => `<li style="height: 80px">${place}</li>`).join('')

/**
 * A list without anything in it, beside the app: the least that a list can take on this machine, as fast as it is just now.
 * It has a window of its own, for most browsers draw only one page of a window.
 */
async function openBareList(app: App) {
  const phone = await app.page.context().browser()!.newContext()
  const page = await phone.newPage()
  await page.setContent(`<!doctype html><ul style="height: 844px; margin: 0; overflow: auto; background: #fff">${ROWS}</ul>`)
  await page.evaluate(() => { document.querySelector('ul')!.scrollTop = 1e6 })
  await slowDown({ page })
  return { page, close: () => phone.close() }
}

/**
 * Strokes of a finger, some times over, on a phone four times slower.
 *
 * Nothing may have been looked for with a locator since the page was loaded: with the first one Playwright begins to
 * listen to touches, and then the page has to answer for every step of the finger.
 */
export async function tellScrolling(app: App, how = 'it scrolls', pace = 1) {
  const bare = await openBareList(app)
  await slowDown(app)
  const figures = []
  for (let time = 0; time < 7; time++) {
    const [least, { work, longest }] = [await stroke(bare, 5, pace), await stroke(app, 10, pace)]
    figures.push({ work, longest, times: work / least.work })
  }
  await bare.close()
  tell(`work of the main thread for a frame while ${how}`, figures.map(({ work }) => work), 'ms')
  tell('  times that of an empty list', figures.map(({ times }) => times), '3')
  tell(`longest frame while ${how}`, figures.map(({ longest }) => longest), '50 ms')
}

const stroke = (app: Pick<App, 'page'>, count: number, pace: number) => watchFrames(app, async () => {
  for (let done = 0; done < count; done++) await drag(app, pace)
})

/** Goes down until these words stand there. */
export const scrollToEnd = (app: App, place: string, words: string) => expect.poll(() => app.page.evaluate((selector) => {
  const scroller = document.querySelector(selector)!
  scroller.scrollTop = scroller.scrollHeight
  return scroller.textContent
}, place), { timeout: 60_000, intervals: [50] }).toContain(words)
