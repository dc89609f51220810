import { expect } from '../tests/app'
import type { App } from '../tests/app'
import { drag, slowDown, watchFrames } from './page'
import { tell } from './table'

const ROWS = Array.from({ length: 600 }, (_, place) => `<li style="height: 80px">${place}</li>`).join('')

/**
 * Ten strokes of a finger, some times over, on a phone four times slower.
 *
 * Nothing may have been looked for with a locator since the page was loaded: with the first one Playwright begins to
 * listen to touches, and then the page has to answer for every step of the finger.
 */
export async function tellScrolling(app: App, how = 'it scrolls', pace = 1) {
  await slowDown(app)
  const figures = []
  for (let time = 0; time < 7; time++) {
    figures.push(await watchFrames(app, async () => {
      for (let stroke = 0; stroke < 10; stroke++) await drag(app, pace)
    }))
  }
  tell(`work of the main thread for a frame while ${how}`, figures.map(({ work }) => work), '3 ms')
  tell(`longest frame while ${how}`, figures.map(({ longest }) => longest), '50 ms')
}

/** Goes down until these words stand there. */
export const scrollToEnd = (app: App, place: string, words: string) => expect.poll(() => app.page.evaluate((selector) => {
  const scroller = document.querySelector(selector)!
  scroller.scrollTop = scroller.scrollHeight
  return scroller.textContent
}, place), { timeout: 60_000, intervals: [50] }).toContain(words)

/** What this machine needs for a list without anything in it: the least that a list of the app can take. */
export async function tellBareList(app: App) {
  await app.page.route('**/bare', route => route.fulfill({
    contentType: 'text/html',
    body: `<!doctype html><ul style="height: 844px; margin: 0; overflow: auto; background: #fff">${ROWS}</ul>`,
  }))
  await app.page.goto(new URL('/bare', app.page.url()).href)
  await app.page.evaluate(() => { document.querySelector('ul')!.scrollTop = 1e6 })
  await tellScrolling(app, 'a bare list scrolls')
}
