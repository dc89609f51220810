import { Inflate } from 'fflate'

/**
 * Long replies come packed: `data` is the whole envelope as JSON, deflated and written in URL-safe Base64.
 * A text that can't be unpacked is answered as it is.
 */
export function unpackReply(body: unknown): unknown {
  if (typeof body !== 'object' || body === null || !('encode' in body) || !body.encode) return body
  const packed = String((body as { data?: unknown }).data ?? '')
  try {
    return JSON.parse(inflate(fromBase64(packed)))
  } catch {
    try {
      return decodeURIComponent(packed)
    } catch {
      return packed
    }
  }
}

const PIECE = 2048

/** Piece by piece: making a long text in one go takes twice the time. */
function inflate(packed: Uint8Array) {
  const decoder = new TextDecoder()
  let text = ''
  const inflater = new Inflate((part) => { text += decoder.decode(part, { stream: true }) })
  for (let from = 0; from < packed.length; from += PIECE) {
    inflater.push(packed.subarray(from, from + PIECE), from + PIECE >= packed.length)
  }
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
