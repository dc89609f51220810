import { expect, test, vi } from 'vitest'
import { createPayment, wechatConfig } from './payments'
import { startServer } from './index'

test('what was paid for comes once, whoever takes the money', async () => {
  const server = await startServer({ quiet: true })
  const pay = async (orderInfo: unknown) => {
    const reply = await fetch(`${server.url}/api/dev/pay`, { method: 'POST', body: JSON.stringify({ orderInfo }) })
    return (await reply.json()).status
  }
  const onPaid = vi.fn()
  const orderInfo = createPayment(server.world, { uid: 1, cents: 1000, onPaid })

  expect(await pay('somebody else\'s')).toBe(400)
  expect(onPaid).not.toHaveBeenCalled()
  expect([await pay(wechatConfig(orderInfo, 0)), await pay(orderInfo)]).toEqual([200, 200])
  expect(onPaid).toHaveBeenCalledOnce()
  await server.close()
})
