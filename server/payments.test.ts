import { expect, test, vi } from 'vitest'
import { createPayment, createWechatPayment, getTotalPaid } from './payments'
import { startServer } from './index'
import { refuse } from './routes'

test('delivers a paid order once, and refunds a payment that arrives too late', async () => {
  const server = await startServer({ quiet: true })
  const pay = async (orderInfo: unknown) => {
    const reply = await fetch(`${server.url}/api/dev/pay`, { method: 'POST', body: JSON.stringify({ orderInfo }) })
    return (await reply.json()).status
  }
  const onPaid = vi.fn()
  const wechatParameters = createWechatPayment(server.world, { uid: 1, cents: 1000, onPaid })

  expect(await pay("somebody else's")).toBe(400)
  expect(onPaid).not.toHaveBeenCalled()
  // Reports the same payment twice: by all its parameters and by its id alone.
  for (const orderInfo of [wechatParameters, wechatParameters.prepayid]) expect(await pay(orderInfo)).toBe(200)
  expect(onPaid).toHaveBeenCalledOnce()

  const latePayment = createPayment(server.world, { uid: 1, cents: 5000, onPaid: () => refuse('订单已支付') })
  expect(await pay(latePayment)).toBe(200)
  expect(getTotalPaid(server.world, 1)).toBe(1000)
  await server.close()
})
