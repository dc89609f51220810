import { addHostToPaths } from '@/platform/serverFiles'

/**
 * Unpacks long replies, which the server compresses and marks with `encode`. Their `data` is the whole reply as JSON,
 * deflated, in URL-safe Base64. If it can't be unpacked, returns it as text, URL-decoded if possible. `url` is the
 * address of the request.
 */
export async function unpackReply(body: unknown, url: string): Promise<unknown> {
  if (typeof body !== 'object' || body === null || !('encode' in body) || !body.encode) return body
  const packed = String((body as { data?: unknown }).data ?? '')
  try {
    return JSON.parse(addHostToPaths(await inflate(fromBase64(packed)), url))
  } catch {
    try {
      return decodeURIComponent(packed)
    } catch {
      return packed
    }
  }
}

/** In chunks: decoding a long text at once takes more than twice as long. */
async function inflate(packed: BufferSource) {
  const parts = new Response(packed).body!.pipeThrough(new DecompressionStream('deflate-raw')).getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (let part = await parts.read(); !part.done; part = await parts.read())
    text += decoder.decode(part.value, { stream: true })
  return text
}

function fromBase64(text: string) {
  const plain = text.replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '')
  if (plain.length % 4 === 1) throw new Error('InvalidLengthError')
  const binary = atob(plain)
  const bytes = new Uint8Array(binary.length)
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  return bytes
}
