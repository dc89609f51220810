/*
 * Opens and leaves the settings page up to 151 times, to show whether the heap grows and how long
 * clicks take. Chosen rounds start with a heap sample. A round that hangs ends the loop, after a
 * few questions to the page that narrow down what stopped.
 */
import { test, expect } from '../tests/app'
import { heapOf, isIdle, slowDown, devtoolsOf } from './page'
test('x', async ({ app, server }) => {
  await app.isSignedInAs(server.world.person('何以川'))
  await app.open('/pages/user/index')
  await app.sees('何以川')
  // The handle refers to the array inside the page, which the observer keeps filling, so reading
  // it at the end covers every round.
  const waits = await app.page.evaluateHandle(() => {
    const durations: number[] = []
    new PerformanceObserver((list) => {
      for (const { name, duration } of list.getEntries()) if (name === 'click') durations.push(duration)
    }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
    return durations
  })
  const visit = async () => {
    await app.tap('设置')
    await app.sees('退出登录')
    await isIdle(app)
    await app.tap('返回')
    await expect(app.page.locator('#phone > main > .page')).toHaveCount(1)
  }
  const out = []
  for (let i = 0; i <= 150; i++) {
    // Sampled before the visit: 0 is the baseline, and 150 follows 150 visits.
    if ([0, 1, 2, 5, 10, 20, 30, 40, 50, 75, 100, 150].includes(i)) out.push(`${i}: ${(await heapOf(app)).toFixed(2)}`)
    const ok = await Promise.race([visit().then(() => true), new Promise(r => setTimeout(r, 8000))])
    if (!ok) {
      console.log('stuck at', i)
      // Each question has its own time limit, because a hung page may never answer.
      console.log(await Promise.race([app.page.evaluate(() => JSON.stringify({ v: document.visibilityState, pages: [...document.querySelectorAll('.page')].map(p => p.className + ' ' + p.getAttribute('style') + JSON.stringify(p.getBoundingClientRect())) })), new Promise(r => setTimeout(r, 3000, 'no answer'))]))
      console.log(await Promise.race([app.page.evaluate(() => new Promise(r => requestAnimationFrame(r))), new Promise(r => setTimeout(r, 3000, 'no frame'))]))
      console.log(await Promise.race([app.page.screenshot({ path: '/tmp/dbg/stuck.png' }).then(() => 'shot'), new Promise(r => setTimeout(r, 5000, 'no shot'))]))
      // Asked again, to show whether the screenshot got frames going.
      console.log(await Promise.race([app.page.evaluate(() => new Promise(r => requestAnimationFrame(r))), new Promise(r => setTimeout(r, 3000, 'no frame'))]))
      break
    }
  }
  console.log(out.join('\n'), await waits.jsonValue())
})
