import { readdirSync, readFileSync } from 'node:fs'
import { serveStatic } from '@hono/node-server/serve-static'
import type { HttpBindings } from '@hono/node-server'
import type { Hono } from 'hono'
import { markAsLocal } from './markAsLocal'
import { operatorPictures } from './pictures'
import type { World } from './world'

/** Pictures and videos of the seed data. The app's own pictures are in `public/art`. */
const seedArtPaths = new Set(readdirSync('server/art').map(name => `/art/${name}`))

/** Whether the server handles a path, and not the app. */
export const isServerPath = (path: string) =>
  /^\/(api|uploads|mp)\//.test(path) || Object.hasOwn(operatorPictures, path) || seedArtPaths.has(path)

/** Serves uploads, the operators' pictures, seed pictures and, with a folder, the built app. */
export function serveFiles(app: Hono<{ Bindings: HttpBindings }>, { uploads }: World, folder?: string) {
  app.get('/uploads/*', context => {
    const { type, bytes } = uploads.get(context.req.path) ?? { type: 'text/plain', bytes: undefined }
    return bytes
      ? context.body(bytes, 200, { 'Content-Type': type, 'X-Content-Type-Options': 'nosniff' })
      : context.notFound()
  })
  for (const [path, draw] of Object.entries(operatorPictures)) {
    app.get(path, context => context.body(draw(), 200, { 'Content-Type': 'image/svg+xml' }))
  }
  const serveSeedArt = serveStatic({ root: 'server' })
  app.get('/art/*', (context, next) => {
    if (!seedArtPaths.has(context.req.path)) return next()
    context.header('Cache-Control', 'no-cache')
    return serveSeedArt(context, next)
  })
  // The URL in a group's QR code. The real page offers the app, this one redirects to it.
  app.get('/mp/group-join/', ({ req, redirect }) =>
    redirect(`/pages/chat/group_chat/apply_join_group?q=${encodeURIComponent(req.url)}`),
  )
  if (!folder) return

  const serveFile = serveStatic({ root: folder })
  // The app then simulates WeChat, Alipay and Apple.
  const page = markAsLocal(readFileSync(`${folder}/index.html`, 'utf8'))
  app.get('*', async (context, next) => {
    const { path } = context.req
    // Names under /assets/ contain a hash of their content.
    context.header('Cache-Control', path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache')
    // Paths without a file extension are pages of the app.
    return /\.\w+$/.test(path) ? serveFile(context, next) : context.html(page)
  })
}
