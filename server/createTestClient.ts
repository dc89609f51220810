import type { JsonObject } from './routes'

/** For tests: returns a function that sends requests with this login token. Without a token, as a visitor. */
export const createTestClient =
  ({ url }: { url: string }, token = '') =>
  async (method: string, path: string, fields: object = {}): Promise<JsonObject> => {
    const query = method === 'GET' ? String(new URLSearchParams(fields as Record<string, string>)) : ''
    const reply = await fetch(`${url}/api/${path}${query && `?${query}`}`, {
      method,
      headers: { ...(token && { 'X-Token': `Bearer ${token}` }), 'content-type': 'application/json' },
      body: method === 'GET' ? undefined : JSON.stringify(fields),
    })
    return (await reply.json()) as JsonObject
  }
