import { expect, test } from 'vitest'
import { startServer } from './index'

test('only the user to whom a device is bound can unbind it, and a repeated request gets the first reply again', async () => {
  const server = await startServer({ quiet: true })
  /** Returns the number of affected devices, or the error. `name` is the signed-in user. */
  const call = async (path: string, operation_id: string, name?: string) => {
    const token = name && server.world.signIn(server.world.person(name)).token
    const headers = { 'content-type': 'application/json', ...(token && { 'X-Token': `Bearer ${token}` }) }
    const body = JSON.stringify({ operation_id, installation_id: 'phone', push_token: 'apns' })
    const { status, data } = await (await fetch(`${server.url}/api/${path}`, { method: 'POST', headers, body })).json()
    return data.affected_devices ?? `${status} ${data.gateway_code}`
  }
  // The phone hasn't reported its push token yet.
  expect(await call('user/push/bind', '1', '何以川')).toBe('404 not_found')
  expect(await call('push/report', '2')).toBe(1)
  expect(await call('user/push/bind', '3', '何以川')).toBe(1)
  expect(await call('user/push/unbind', '4', '陈屿')).toBe(0) // the phone is bound to 何以川
  expect(await call('user/push/unbind', '5', '何以川')).toBe(1)
  expect(await call('user/push/unbind', '5', '何以川')).toBe(1) // the same `operation_id`
  await server.close()
})
