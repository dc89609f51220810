import { randomBytes } from 'node:crypto'
import type { UploadPermit } from '@/api/upload'
import { createUploadPermission } from './objectStore'
import { createRoutes, refuse, reply } from './routes'
import type { Call } from './routes'

export const routes = createRoutes()

const MB = 1024 * 1024
const pictures = { png: 'image/png', jpg: 'image/jpeg', gif: 'image/gif', webp: 'image/webp' }
const videos = { mp4: 'video/mp4', webm: 'video/webm' }

// Pictures may have 10 MB, and videos 200 MB.
for (const path of ['upload/image', 'upload/image/file', 'upload/image/field']) {
  routes.post(path, call => saveUpload(call, pictures, 10, '请选择 JPG、PNG、GIF 或 WebP 图片'))
}
routes.post('upload/video', call => saveUpload(call, videos, 200, '请选择 MP4 或 WebM 视频'))

routes.get<UploadPermit>('upload/oss_token', ({ world, query, origin }) =>
  createUploadPermission(world, origin, query.dir ?? ''),
)

/** Accepts a file in any field. */
async function saveUpload(
  { world, body }: Call,
  types: Record<string, string>,
  maxMegabytes: number,
  typeError: string,
) {
  const file =
    (Object.values(body).find(value => value instanceof File) as File | undefined) ?? refuse('请选择要上传的文件')
  if (file.size > maxMegabytes * MB) refuse(`文件不能超过 ${maxMegabytes}MB`)
  const bytes = new Uint8Array(await file.arrayBuffer())
  const type = types[detectExtension(bytes)] ?? refuse(typeError)
  const path = `/uploads/${randomBytes(12).toString('hex')}.${detectExtension(bytes)}`
  world.uploads.set(path, { type, bytes })
  return reply('上传成功', { path, url: path })
}

/** Detects the type by content, because names and declared types can be wrong. */
function detectExtension(bytes: Uint8Array) {
  const head = Buffer.from(bytes.subarray(0, 12)).toString('latin1')
  if (head.startsWith('\x89PNG')) return 'png'
  if (head.startsWith('\xFF\xD8\xFF')) return 'jpg'
  if (head.startsWith('GIF8')) return 'gif'
  if (head.startsWith('RIFF') && head.endsWith('WEBP')) return 'webp'
  if (head.slice(4, 8) === 'ftyp') return 'mp4'
  if (head.startsWith('\x1A\x45\xDF\xA3')) return 'webm'
  return ''
}
