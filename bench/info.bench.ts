import { test } from '../tests/app'
import { slowDown } from './page'
import { addRow } from './table'

const sharedListing = { id: 101, type: 'goods', path: 'pages/trade/goodsdetail/index', options: '{"uid":7}' }

/** Most visitors of these pages follow a link from outside, so their phone has nothing of the app in its cache. */
for (const [name, address, text, query] of [
  ['The FAQ page', '/pages/faq/index', '采购整机需要提供哪些信息？', undefined],
  ['A shared listing', '/pages/share/index', 'DDR5 64G RECC 4800 拆机 96 条打包出', sharedListing],
] as const) {
  test(`${name} is opened for the first time, on a slow phone`, async ({ openAnotherApp }) => {
    const durations: number[] = []
    for (let round = 0; round < 7; round++) {
      const app = await openAnotherApp()
      await slowDown(app)
      await app.page.addInitScript(expectedText => {
        requestAnimationFrame(function checkText() {
          if (!document.body?.textContent.includes(expectedText)) return requestAnimationFrame(checkText)
          // The browser is about to paint. A message that is posted now arrives afterwards.
          const { port1, port2 } = new MessageChannel()
          port1.onmessage = () => {
            document.documentElement.dataset.painted = String(performance.now())
          }
          port2.postMessage('')
        })
      }, text)
      await app.open(address, query)
      durations.push(Number(await app.page.locator('html[data-painted]').getAttribute('data-painted')))
      await app.page.close()
    }
    addRow('until its content is visible', durations, '1500 ms')
  })
}
