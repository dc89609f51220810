/**
 * Long replies come packed: `data` is the whole envelope as JSON, deflated and written in URL-safe Base64.
 * A text that can't be unpacked is answered as it is.
 */
export async function unpackReply(body: unknown): Promise<unknown> {
  if (typeof body !== 'object' || body === null || !('encode' in body) || !body.encode) return body
  const packed = String((body as { data?: unknown }).data ?? '')
  try {
    return JSON.parse(await inflate(fromBase64(packed)))
  } catch {
    try {
      return decodeURIComponent(packed)
    } catch {
      return packed
    }
  }
}

/** Part by part: a long text takes more than twice the time in one go. */
async function inflate(packed: BufferSource) {
  const parts = new Response(packed).body!.pipeThrough(new DecompressionStream('deflate-raw')).getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (let part = await parts.read(); !part.done; part = await parts.read()) text += decoder.decode(part.value, { stream: true })
  return text
}

function fromBase64(text: string) {
  const plain = text.replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '')
  if (plain.length % 4 === 1) throw new Error('InvalidLengthError')
  const binary = atob(plain)
  const bytes = new Uint8Array(binary.length)
  for (let place = 0; place < binary.length; place++) bytes[place] = binary.charCodeAt(place)
  return bytes
}
