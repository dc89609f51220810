import { test } from '../tests/app'
import { slowDown } from './page'
import { tell } from './table'

const listing = { id: 101, type: 'goods', path: 'pages/trade/goodsdetail/index', options: '{"uid":7}' }

/** Their readers come once, from outside: nothing of the app is on their phone. */
for (const [name, address, words, query] of [
  ['The answers page', '/pages/faq/index', '采购整机需要提供哪些信息？', undefined],
  ['A shared listing', '/pages/share/index', 'DDR5 64G RECC 4800 拆机 96 条打包出', listing],
] as const) {
  test(`${name} is opened for the first time, four times slower`, async ({ anotherApp }) => {
    const contents: number[] = []
    for (let time = 0; time < 7; time++) {
      const app = await anotherApp()
      await slowDown(app)
      await app.page.addInitScript((text) => {
        requestAnimationFrame(function look() {
          if (!document.body?.textContent.includes(text)) return requestAnimationFrame(look)
          // A frame is about to be drawn, and a message posted now arrives after it.
          const { port1, port2 } = new MessageChannel()
          port1.onmessage = () => { document.documentElement.dataset.painted = String(performance.now()) }
          port2.postMessage('')
        })
      }, words)
      await app.open(address, query)
      contents.push(Number(await app.page.locator('html[data-painted]').getAttribute('data-painted')))
      await app.page.close()
    }
    tell('its content', contents, '1500 ms')
  })
}
