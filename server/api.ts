/*
 * Turns the endpoints of all route families into one Hono app. A request passes the test controls
 * first, then `handleRequest` finds the user, runs the endpoint's handler and makes an envelope of
 * status, message and data from its result or its error. On the way back, the controls can vary or
 * pack this envelope. Requests that match no endpoint end at wildcard routes, which record them
 * and reply with status 404 in the body.
 */
import type { HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { deflateRawSync } from 'node:zlib'
import { Hono } from 'hono'
import type { Context, HonoRequest } from 'hono'
import type { Controls } from './controls'
import * as families from './families'
import { Refusal, Reply } from './routes'
import type { Call, JsonObject, Endpoint } from './routes'
import { varyValueFormats } from './varyValueFormats'
import { runOnce } from './world/runOnce'

type SharedContext = Pick<Call, 'world' | 'send' | 'log'>
type HonoContext = Context<{ Bindings: HttpBindings }>

/** All routes under /api/. HTTP status is always 200: the reply body contains the real status. */
export function createApi(shared: SharedContext, controls: Controls) {
  const api = new Hono<{ Bindings: HttpBindings }>()

  const addRoute = (
    method: string,
    path: string,
    getReply: (context: HonoContext, fields: JsonObject) => Promise<{ data: unknown }>,
  ) =>
    api.on(method, `/api/${path}`, async context => {
      const requestPath = context.req.path.slice('/api/'.length)
      // Comes before the body is read and before `onRequest`, so a broken first attempt never
      // reaches the handler.
      if (controls.resetFirstAttempts && controls.hooks.isFirstAttempt(context.req.raw)) return breakConnection(context)
      const fields = method === 'GET' ? context.req.query() : await readBody(context.req)
      controls.hooks.onRequest(requestPath, fields)
      // Tests can delay, replace or prevent the reply.
      const reply = await controls.hooks.applyRule(requestPath, async () => {
        // Runs when `applyRule` calls this function, not before. A rule that doesn't call it
        // therefore keeps the handler from changing the world.
        const envelope = await getReply(context, fields)
        if (controls.varyReplyFormats) {
          const { applyNextVariant } = await import('./variants') // on demand, because loading it takes seconds
          envelope.data = varyValueFormats(applyNextVariant(`${method.toLowerCase()} ${requestPath}`, envelope.data))
        }
        // The header follows the world's clock, which tests can move. `now()` is in seconds,
        // `Date` needs milliseconds.
        const headers = { date: new Date(shared.world.now() * 1000).toUTCString() }
        return Response.json(controls.packReplies ? packReply(envelope) : envelope, { headers })
      })
      return reply === 'disconnect' ? breakConnection(context) : reply
    })

  for (const { endpoints } of Object.values(families)) {
    for (const endpoint of endpoints)
      addRoute(endpoint.method, endpoint.path, (context, fields) => handleRequest(endpoint, context, fields, shared))
  }
  // Has to come after the endpoints: Hono tries handlers in the order of their registration, and a
  // wildcard in front would answer everything.
  for (const method of ['GET', 'POST', 'PUT', 'DELETE']) {
    addRoute(method, '*', async ({ req }) => {
      const name = `${method} ${req.path.slice('/api/'.length)}`
      controls.unknownPaths.push(name)
      shared.log(`Unknown route ${name}`)
      return { status: 404, message: `接口不存在：${name}`, data: null }
    })
  }
  return api
}

async function handleRequest(endpoint: Endpoint, { req }: HonoContext, fields: JsonObject, shared: SharedContext) {
  // Without the header, the token is an empty string. The prefix `Bearer ` is optional.
  const token = req.header('X-Token')?.replace(/^Bearer /, '') ?? ''
  const user = shared.world.findUserByToken(token)
  // The app signs out when it gets the status 410000.
  if (!user && !endpoint.allowsVisitors) return { status: 410000, message: '登录已失效，请重新登录', data: null }
  try {
    // On endpoints that allow visitors, `user` can be undefined here. The `!` only satisfies the
    // type, so such handlers mustn't rely on it.
    const runHandler = () =>
      endpoint.handler({
        ...shared,
        token,
        user: user!,
        params: req.param(),
        query: req.query(),
        origin: new URL(req.url).origin,
        body: req.method === 'GET' ? {} : fields,
      })
    // If the user submits again after a lost reply, the request has the same `operation_id`.
    const { operation_id } = fields
    // The user and the path are part of the key, so equal ids from two users or for two endpoints
    // stay apart. For user 7 and the id `abc`, it is `7 /api/user/address/save abc`.
    const result = await (operation_id
      ? runOnce(shared.world, `${user?.uid} ${req.path} ${operation_id}`, runHandler)
      : runHandler())
    // Handlers may return plain data, which gets the general success message, or a `Reply` with
    // its own message. Undefined data becomes null, because JSON would drop the field.
    const { message, data } = result instanceof Reply ? result : new Reply('操作成功', result)
    return { status: 200, message, data: data ?? null }
  } catch (error) {
    // A refusal is an expected outcome, and its message goes to the user. Any other error is
    // logged, and the reply hides its details.
    if (error instanceof Refusal) return { status: error.status, message: error.message, data: error.data }
    console.error(`${req.method} ${req.path} failed:`, error)
    return { status: 500, message: '服务器开小差了，请稍后再试', data: null }
  }
}

async function readBody(req: HonoRequest): Promise<JsonObject> {
  if (/form/.test(req.header('content-type') ?? '')) return req.parseBody()
  try {
    // `Object` turns null into an empty object and wraps plain values, so handlers can read fields
    // without a check. An empty or invalid body ends in the `catch` and counts as having no
    // fields.
    return Object(JSON.parse(await req.text()))
  } catch {
    return {}
  }
}

/** Returns the reply body as deflated JSON in URL-safe Base64. */
function packReply(envelope: object) {
  // This is raw deflate without a zlib header, so the reader has to inflate it as raw data too.
  return { encode: 1, data: deflateRawSync(JSON.stringify(envelope)).toString('base64url') }
}

/** Breaks the connection during the reply. Without a first byte, the browser would repeat the request by itself. */
function breakConnection({ env: { outgoing } }: HonoContext) {
  // The header promises 1000 bytes, but only one follows, so the client sees an incomplete reply.
  // The connection is destroyed in the callback of `write`, after that byte has been handed over.
  outgoing.writeHead(200, { 'Content-Type': 'application/json', 'Content-Length': 1000 })
  outgoing.write('{', () => outgoing.destroy())
  // Tells the Node.js adapter not to write a response of its own, since `outgoing` has already
  // been used.
  return RESPONSE_ALREADY_SENT
}
