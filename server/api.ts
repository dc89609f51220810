import type { HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { deflateRawSync } from 'node:zlib'
import { Hono } from 'hono'
import type { Context, HonoRequest } from 'hono'
import type { Controls } from './controls'
import * as families from './families'
import { Refusal, Reply } from './routes'
import type { Call, Fields, Route } from './routes'
import { writeLoosely } from './loosely'
import { once } from './world/operations'

type Shared = Pick<Call, 'world' | 'send' | 'log'>
type Incoming = Context<{ Bindings: HttpBindings }>

/** All routes under /api/. HTTP status is always 200: the response body contains the real status. */
export function createApi(shared: Shared, controls: Controls) {
  const api = new Hono<{ Bindings: HttpBindings }>()

  const listen = (method: string, path: string, answer: (context: Incoming, fields: Fields) => Promise<{ data: unknown }>) =>
    api.on(method, `/api/${path}`, async (context) => {
      const requestPath = context.req.path.slice('/api/'.length)
      const fields = method === 'GET' ? context.req.query() : await readBody(context.req)
      controls.watch.call(requestPath, fields)
      const response = await controls.watch.answer(requestPath, async () => {
        const envelope = await answer(context, fields)
        if (controls.looseReplies) {
          const { writeInAnotherForm } = await import('./variants')
          envelope.data = writeLoosely(writeInAnotherForm(`${method.toLowerCase()} ${requestPath}`, envelope.data))
        }
        const headers = { date: new Date(shared.world.now() * 1000).toUTCString() }
        return Response.json(controls.packReplies ? pack(envelope) : envelope, { headers })
      })
      return response === 'cut' ? cut(context) : response
    })

  for (const { calls } of Object.values(families)) {
    for (const route of calls) listen(route.method, route.path, (context, fields) => run(route, context, fields, shared))
  }
  for (const method of ['GET', 'POST', 'PUT', 'DELETE']) {
    listen(method, '*', async ({ req }) => {
      const name = `${method} ${req.path.slice('/api/'.length)}`
      controls.unknownPaths.push(name)
      shared.log(`Nobody answers ${name}`)
      return { status: 404, message: `接口不存在：${name}`, data: null }
    })
  }
  return api
}

async function run(route: Route, { req }: Incoming, fields: Fields, shared: Shared) {
  const token = req.header('X-Token')?.replace(/^Bearer /, '') ?? ''
  const user = shared.world.findUserByToken(token)
  if (!user && !route.forVisitors) return { status: 410000, message: '登录已失效，请重新登录', data: null }
  try {
    const answer = () => route.answer({
      ...shared,
      token,
      user: user!,
      params: req.param(),
      query: req.query(),
      origin: new URL(req.url).origin,
      body: req.method === 'GET' ? {} : fields,
    })
    const result = await (fields.operation_id ? once(shared.world, `${user?.uid} ${req.path} ${fields.operation_id}`, answer) : answer())
    const { message, data } = result instanceof Reply ? result : new Reply('操作成功', result)
    return { status: 200, message, data: data ?? null }
  } catch (error) {
    if (error instanceof Refusal) return { status: error.status, message: error.message, data: error.data }
    console.error(`${req.method} ${req.path} failed:`, error)
    return { status: 500, message: '服务器开小差了，请稍后再试', data: null }
  }
}

async function readBody(req: HonoRequest): Promise<Fields> {
  if (/form/.test(req.header('content-type') ?? '')) return req.parseBody()
  try {
    return Object(JSON.parse(await req.text()))
  } catch {
    return {}
  }
}

/** Packs a response body as deflated JSON in URL-safe Base64. */
function pack(envelope: object) {
  return { encode: 1, data: deflateRawSync(JSON.stringify(envelope)).toString('base64url') }
}

/** Breaks the connection during the response. Without a first byte, the browser would repeat the request by itself. */
function cut({ env: { outgoing } }: Incoming) {
  outgoing.writeHead(200, { 'Content-Type': 'application/json', 'Content-Length': 1000 })
  outgoing.write('{', () => outgoing.destroy())
  return RESPONSE_ALREADY_SENT
}
