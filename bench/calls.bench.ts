import { deflateRawSync } from 'node:zlib'
import { test } from '../tests/app'
import { buildParts } from './buildParts'
import { tell } from './table'

const good = (id: number) => ({ id, title: `DDR5 64G RECC 4800 第${id}批`, price: 1480 + id * 7919 % 613, city: ['杭州', '上海', '深圳'][id % 3], create_time: 1_781_000_000 + id * 97 % 86_400 })
const envelope = (count: number) => JSON.stringify({ status: 200, message: '操作成功', data: { list: Array.from({ length: count }, (_, id) => good(id)) } })
const pack = (text: string) => JSON.stringify({ encode: 1, data: deflateRawSync(text).toString('base64url') })

test('The app calls the server: its own work', async ({ app, server }) => {
  await app.page.goto(`${server.url}/art/state-empty.svg`)
  await app.page.evaluate(await buildParts())
  for (const [what, reply, limit] of [['a call', envelope(10), '1 ms'], ['with a packed reply of 200 KB', pack(envelope(12_500)), 'ms']] as const) {
    tell(what, await app.page.evaluate(async (text) => {
      parts.setActivePinia(parts.createPinia())
      parts.useAppStore().LOGIN({ token: 'token', time: 3600 })
      globalThis.fetch = async () => new Response(text)
      const figures: number[] = []
      for (let round = 0; round < 20; round++) {
        const start = performance.now()
        for (let time = 0; time < 20; time++) await parts.HttpClient.get('service/lst', { page: 1, limit: 10 })
        figures.push((performance.now() - start) / 20)
      }
      return figures
    }, reply), limit)
  }
})
