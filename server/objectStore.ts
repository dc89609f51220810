/*
 * Lets the app upload files straight to a path on this server, against a permission that was
 * signed earlier. Folder, size range and expiry travel inside the signed policy, so the server
 * keeps no record of the permissions it has given out. The upload route recomputes the signature,
 * reads the rules back from the policy and puts the file into world.uploads under its URL path.
 * Requests below that path go on to later handlers unless they ask for a video frame.
 */
import type { HttpBindings } from '@hono/node-server'
import type { Hono } from 'hono'
import { createHmac, randomBytes } from 'node:crypto'
import { refuse } from './routes'
import type { World } from './world'
import { worldState } from './world/worldState'

/**
 * Simulates the object storage for pictures and videos of posts. The app uploads directly, with a permission signed by
 * the server. Files are stored with the other uploads.
 */

const BUCKET = '/uploads/store'
const PERMISSION_SECONDS = 600
const MB = 1024 * 1024

const typesByFolder: Record<string, Record<string, string>> = {
  'orvapp_mobile/image': {
    png: 'image/png',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    webp: 'image/webp',
  },
  'orvapp_mobile/video': { mp4: 'video/mp4', mov: 'video/mp4', webm: 'video/webm' },
}

const secret = worldState('store secret', () => randomBytes(32))
const sign = (world: World, policy: string) => createHmac('sha1', secret.of(world)).update(policy).digest('base64')

export function createUploadPermission(world: World, origin: string, dir: string) {
  // Object.hasOwn ignores inherited names such as toString, which a plain lookup would find.
  if (!Object.hasOwn(typesByFolder, dir)) refuse('不支持上传到该目录')
  // The world's clock counts seconds, Date milliseconds. The upload route reads both conditions by
  // position, so their order must stay the same.
  const policy = Buffer.from(
    JSON.stringify({
      expiration: new Date((world.now() + PERMISSION_SECONDS) * 1000).toISOString(),
      conditions: [
        ['starts-with', '$key', `${dir}/`],
        ['content-length-range', 1, 200 * MB],
      ],
    }),
  ).toString('base64')
  return { host: origin + BUCKET, dir, policy, accessid: 'local', signature: sign(world, policy) }
}

const errorXml = (message: string) =>
  `<?xml version="1.0" encoding="UTF-8"?><Error><Message>${message}</Message></Error>`

export function serveObjectStore(app: Hono<{ Bindings: HttpBindings }>, world: World) {
  app.post(BUCKET, async ({ req, body }) => {
    const { key, policy, signature, file } = await req.parseBody()
    const fail = (message: string) => body(errorXml(message), 403, { 'Content-Type': 'application/xml' })
    if (typeof key !== 'string' || typeof policy !== 'string' || !(file instanceof File))
      return fail('A field is missing')
    // This has to come before the parsing, because the code below takes the structure of the
    // policy for granted.
    if (signature !== sign(world, policy)) return fail('The signature does not match')
    const { expiration, conditions } = JSON.parse(Buffer.from(policy, 'base64').toString())
    const [keyCondition, sizeCondition] = conditions
    const [, , prefix] = keyCondition // 'starts-with', '$key', prefix
    const [, minBytes, maxBytes] = sizeCondition // 'content-length-range', minimum, maximum
    // The prefix ends in a slash, which the table's keys lack. For example,
    // orvapp_mobile/image/A.JPG is looked up as orvapp_mobile/image and jpg.
    const type = typesByFolder[prefix.slice(0, -1)]?.[key.slice(key.lastIndexOf('.') + 1).toLowerCase()]
    if (Date.parse(expiration) < world.now() * 1000) return fail('Policy expired')
    // The app recognizes this error by its text.
    if (!key.startsWith(prefix) || !type || file.size < minBytes || file.size > maxBytes)
      return fail('Policy Condition failed')
    world.uploads.set(`${BUCKET}/${key}`, { type, bytes: new Uint8Array(await file.arrayBuffer()) })
    return body(null, 200)
  })

  // A video's cover frame. This server can't extract one, and returns the same picture for all videos.
  app.get(`${BUCKET}/*`, async ({ req, body }, next) => {
    // The presence of the parameter decides, whatever its value.
    if (!('vframe/jpg/offset/1' in req.query())) return next()
    return body(COVER_SVG, 200, { 'Content-Type': 'image/svg+xml' })
  })
}

const COVER_SVG =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 90 160"><path fill="#22262b" d="M0 0h90v160H0z"/>' +
  '<path fill="none" stroke="#8b95a0" stroke-width="2" d="M25 60h40v40H25zM33 60v40M57 60v40M25 73h8M25 87h8M57 73h8M57 87h8"/></svg>'
