/*
 * Tests the local server over real HTTP and socket connections, together with the controls that
 * let tests disturb its replies. Before each test a server starts and user 7 signs in. The helpers
 * read the shared `server` and `token` when they are called, so a test that assigns a new `token`
 * uses it from its next request on. Tests also change `server.world` and the person object
 * directly, and then check what a client receives.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { unpackReply } from '../src/session/packedReply'
import { startServer } from './index'
import type { LocalServer } from './index'
import type { Person } from './world'

let server: LocalServer
let user: Person
let token: string
beforeEach(async () => {
  server = await startServer({ quiet: true, files: '.' }) // the folder of `index.html`
  user = server.world.person('何以川') // uid 7
  token = server.world.signIn(user).token
})
afterEach(() => server.close())

const sendRequest = (path: string, method = 'GET') =>
  fetch(`${server.url}/api/${path}`, { method, headers: { 'X-Token': `Bearer ${token}` } })
const fetchReply = async (path: string, method?: string) => (await sendRequest(path, method)).json()

/** Opens a socket, and waits until it is open or was refused (`state`). `closed` resolves when it closes. */
async function connect(withToken = token) {
  // Replacing "http" gives the socket address of the same server, and would turn "https" into
  // "wss" as well.
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/?type=user&token=${withToken}`)
  const receivedTexts: string[] = []
  socket.onmessage = ({ data }) => receivedTexts.push(String(data))
  // Handlers are attached in the same turn in which the socket is created, so no event can come
  // before them.
  const closed = new Promise(resolve => {
    socket.onclose = () => resolve('closed')
  })
  const opened = new Promise(resolve => {
    socket.onopen = () => resolve('open')
  })
  // A refused handshake also emits an error, which Node would throw as uncaught if nothing
  // listened. The close event that follows is what counts here.
  socket.onerror = () => {}
  return { socket, receivedTexts, closed, state: await Promise.race([opened, closed]) }
}

test('refuses a login that has expired or was revoked', async () => {
  // The seed gives him 1092 followers.
  expect(await fetchReply('user/info')).toMatchObject({ status: 200, data: { uid: 7, follower_count: 1092 } })
  // In seconds, and one day past the limit, so the token from `beforeEach` is now too old.
  server.moveClock(8 * 86400) // a login is valid for seven days
  expect(await fetchReply('user/info')).toMatchObject({ status: 410000 })

  // Signing in after the clock has moved gives a login that is valid again, so the next refusal
  // can only come from the revocation.
  token = server.world.signIn(user).token
  expect(await fetchReply('user/info')).toMatchObject({ status: 200 })
  server.revokeTokens(user.uid)
  expect(await fetchReply('user/info')).toMatchObject({ status: 410000 })
  expect(await fetchReply('common/config')).toMatchObject({ status: 200 }) // open to visitors
})

test('the app unpacks a packed reply, and adds the host to the paths of files', async () => {
  // A path without a host, so that the last check has something to complete.
  user.avatar = '/uploads/face.png'
  const plainReply = await fetchReply('user/info')
  server.packReplies = true
  const packed = await fetchReply('user/info')
  expect(packed).toMatchObject({ encode: 1 })
  // The request path has no host here, so file paths stay as they are and the result equals the
  // plain reply.
  expect(await unpackReply(packed, '/api/user/info')).toEqual(plainReply)
  expect(await unpackReply(packed, 'https://api.example.com/api/user/info')).toMatchObject({
    data: { avatar: 'https://api.example.com/uploads/face.png' },
  })
})

test('refuses unknown routes and frames, and records them for the tests', async () => {
  expect(await fetchReply('no/such/thing', 'POST')).toMatchObject({
    status: 404,
    message: '接口不存在：POST no/such/thing',
  })
  const { socket, receivedTexts } = await connect()
  socket.send('{"type":"no_such_frame","data":{}}')
  // Frames are answered asynchronously. Waiting for the refusal also ensures that the server has
  // handled the frame before `unknownPaths` is read.
  await expect.poll(() => receivedTexts.length).toBe(1) // the refusal
  expect(server.unknownPaths).toEqual(['POST no/such/thing', 'frame no_such_frame'])
})

test('tests can delay, refuse and drop replies', async () => {
  // Holds `after` handling by default: the reply is made first and then kept back.
  const release = server.hold('user/info')
  const pendingReply = fetchReply('user/info')
  // The name may change only once the request has reached the server. The old name in the reply
  // then shows that it was made before the delay.
  await expect.poll(() => server.calls('user/info')).toHaveLength(1)
  user.nickname = '别人'
  release()
  expect((await pendingReply).data.nickname).toBe('何以川')

  const stopRefusing = server.refuse('user/info', '稍后再试')
  expect(await fetchReply('user/info')).toMatchObject({ status: 400, message: '稍后再试' })
  stopRefusing()
  server.refuse('order/counts', new Response('<h1>502</h1>', { status: 502 }))
  expect(await (await sendRequest('order/counts')).text()).toBe('<h1>502</h1>')

  // Drops `before` handling by default, so the logout never takes place and the login survives.
  const stopDropping = server.drop('auth/logout')
  await expect(fetchReply('auth/logout', 'POST')).rejects.toThrow()
  expect(server.world.logins.has(token)).toBe(true)
  stopDropping()
  server.drop('auth/logout', 'after') // the server signs the user out, and only its reply is lost
  await expect(fetchReply('auth/logout', 'POST')).rejects.toThrow()
  expect(server.world.logins.has(token)).toBe(false)
})

test('accepts sockets only with a valid login, sends frames only to their user, and closes a socket at its next frame after the login was revoked', async () => {
  expect(await connect('unknown')).toMatchObject({ state: 'closed' })
  const { socket, receivedTexts, closed } = await connect()
  // Sent first, so a frame that leaked to user 7 would come before the others. The exact list
  // below would then contain `chat_unread` twice.
  server.send(8, { type: 'chat_unread' })
  server.send(7, { type: 'chat_unread' })
  socket.send('{"type":"ping","data":{}}')
  await expect.poll(() => receivedTexts).toEqual(['{"type":"chat_unread"}', '{"type":"ping","data":{}}'])

  server.revokeTokens(7)
  socket.send('{"type":"ping","data":{}}') // the server checks the login only when a frame comes or goes
  expect(await closed).toBe('closed')
})

test("serves index.html for the app's pages, but not for missing files", async () => {
  const page = await fetch(`${server.url}/pages/users/login/index?from=1`)
  expect(await page.text()).toContain('<!doctype html>')
  // A missing script must give 404, as a page in its place would hide the error.
  expect((await fetch(`${server.url}/assets/gone.js`)).status).toBe(404)
})
