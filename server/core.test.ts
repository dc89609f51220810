import { afterEach, beforeEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { unpackReply } from '../src/session/packedReply'
import { startServer } from './index'
import type { LocalServer } from './index'
import type { Person } from './world'

let server: LocalServer
let he: Person
let token: string
beforeEach(async () => {
  server = await startServer({ quiet: true, files: '.' })
  he = server.world.person('何以川')
  token = server.world.signIn(he).token
})
afterEach(() => server.close())

const ask = (path: string, method = 'GET') =>
  fetch(`${server.url}/api/${path}`, { method, headers: { 'X-Token': `Bearer ${token}` } })
const call = async (path: string, method?: string) => (await ask(path, method)).json()

/** Returns the received texts and the close event. */
async function connect(withToken = token) {
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/?type=user&token=${withToken}`)
  const heard: string[] = []
  socket.onmessage = ({ data }) => heard.push(String(data))
  const closed = new Promise((resolve) => { socket.onclose = () => resolve('closed') })
  const opened = new Promise((resolve) => { socket.onopen = () => resolve('open') })
  socket.onerror = () => {}
  return { socket, heard, closed, state: await Promise.race([opened, closed]) }
}

test('a login is good until it lapses or is taken back', async () => {
  expect(await call('user/info')).toMatchObject({ status: 200, data: { uid: 7, follower_count: 1092 } })
  server.moveClock(8 * 86400)
  expect(await call('user/info')).toMatchObject({ status: 410000 })

  token = server.world.signIn(he).token
  expect(await call('user/info')).toMatchObject({ status: 200 })
  server.revokeTokens(he.uid)
  expect(await call('user/info')).toMatchObject({ status: 410000 })
  expect(await call('common/config')).toMatchObject({ status: 200 })
})

test('the app unpacks a packed reply', async () => {
  const plain = await call('user/info')
  server.packReplies = true
  const packed = await call('user/info')
  expect(packed).toMatchObject({ encode: 1 })
  expect(await unpackReply(packed)).toEqual(plain)
})

test('what nobody answers is refused by name', async () => {
  expect(await call('no/such/thing', 'POST')).toMatchObject({ status: 404, message: '接口不存在：POST no/such/thing' })
  const { socket, heard } = await connect()
  socket.send('{"type":"no_such_frame","data":{}}')
  await expect.poll(() => heard.length).toBe(1)
  expect(server.unknownPaths).toEqual(['POST no/such/thing', 'frame no_such_frame'])
})

test('a test holds back, refuses and drops answers', async () => {
  const release = server.hold('user/info')
  const held = call('user/info')
  await expect.poll(() => server.calls('user/info')).toHaveLength(1)
  he.nickname = '别人'
  release()
  expect((await held).data.nickname).toBe('何以川')

  const mend = server.refuse('user/info', '稍后再试')
  expect(await call('user/info')).toMatchObject({ status: 400, message: '稍后再试' })
  mend()
  server.refuse('order/counts', new Response('<h1>502</h1>', { status: 502 }))
  expect(await (await ask('order/counts')).text()).toBe('<h1>502</h1>')

  const join = server.drop('auth/logout')
  await expect(call('auth/logout', 'POST')).rejects.toThrow()
  expect(server.world.logins.has(token)).toBe(true)
  join()
  server.drop('auth/logout', 'after')
  await expect(call('auth/logout', 'POST')).rejects.toThrow()
  expect(server.world.logins.has(token)).toBe(false)
})

test('sockets belong to a login', async () => {
  expect(await connect('unknown')).toMatchObject({ state: 'closed' })
  const { socket, heard, closed } = await connect()
  server.send(8, { type: 'chat_unread' })
  server.send(7, { type: 'chat_unread' })
  socket.send('{"type":"ping","data":{}}')
  await expect.poll(() => heard).toEqual(['{"type":"chat_unread"}', '{"type":"ping","data":{}}'])

  server.revokeTokens(7)
  socket.send('{"type":"ping","data":{}}')
  expect(await closed).toBe('closed')
})

test('the app\'s addresses answer its page, missing files don\'t', async () => {
  const page = await fetch(`${server.url}/pages/users/login/index?from=1`)
  expect(await page.text()).toContain('<!doctype html>')
  expect((await fetch(`${server.url}/assets/gone.js`)).status).toBe(404)
})
