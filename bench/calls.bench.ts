/*
 * Measures how long the app's HTTP client works on one request when the network costs nothing. The
 * bundle from `buildAppModules` runs in a page whose `fetch` is replaced, so the time left is
 * spent on making the call and handling its reply. The reply and `CALLS_PER_ROUND` are passed in
 * as arguments, since code inside `evaluate` can't see the variables of this module.
 */
import { deflateRawSync } from 'node:zlib'
import { test } from '../tests/app'
import { buildAppModules } from './buildAppModules'
import { addRow } from './table'

const createGoods = (id: number) => ({
  id,
  title: `DDR5 64G RECC 4800 第${id}批`,
  price: 1480 + ((id * 7919) % 613),
  city: ['杭州', '上海', '深圳'][id % 3],
  create_time: 1_781_000_000 + ((id * 97) % 86_400),
})
const createReply = (count: number) =>
  JSON.stringify({
    status: 200,
    message: '操作成功',
    data: { list: Array.from({ length: count }, (_, id) => createGoods(id)) },
  })
/** The server compresses long replies itself, and `encode` tells the app. */
const compress = (text: string) => JSON.stringify({ encode: 1, data: deflateRawSync(text).toString('base64url') })

const CALLS_PER_ROUND = 20

test("The app's own work for a request", async ({ app, server }) => {
  await app.page.goto(`${server.url}/art/state-empty.svg`)
  await app.page.evaluate(await buildAppModules())
  for (const [label, reply, limit] of [
    ['a request', createReply(10), '1 ms'],
    ['with a compressed reply of 200 KB', compress(createReply(12_500)), 'ms'],
  ] as const) {
    addRow(
      label,
      await app.page.evaluate(
        async ([text, callsPerRound]) => {
          appModules.setActivePinia(appModules.createPinia())
          appModules.useAppStore().LOGIN({ token: 'token', time: 3600 })
          // Each call needs a new `Response`, because a body can be read only once.
          globalThis.fetch = async () => new Response(text)
          const durations: number[] = []
          for (let round = 0; round < 20; round++) {
            const start = performance.now()
            // One call may be too short for the browser's clock, so 20 are timed together: a round
            // of 10 ms counts as 0.5 ms per call.
            for (let call = 0; call < callsPerRound; call++)
              await appModules.HttpClient.get('service/lst', { page: 1, limit: 10 })
            durations.push((performance.now() - start) / callsPerRound)
          }
          return durations
        },
        [reply, CALLS_PER_ROUND] as const,
      ),
      limit,
    )
  }
})
