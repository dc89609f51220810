import type { RequestError } from './errors'
import { personal } from './personalStore'

/** Names one request for the server, which applies it once however often it comes. */
type SupplyOperationId = string

/** A UUID of version 4 from the clock and from chance: it has to be unique, not secret. */
export function createSupplyV2OperationId(): SupplyOperationId {
  let seed = Date.now() + Math.floor(Math.random() * 4_294_967_296)
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) => {
    const digit = Math.floor((seed + 16 * Math.random()) % 16)
    seed = Math.floor(seed / 16)
    return (place === 'x' ? digit : (digit & 3) | 8).toString(16)
  })
}

/** Whether the server has said no: then nothing was done. Without an answer, or when it broke down, nobody knows. */
export function isRefusal(error: unknown) {
  const { status } = Object(error) as Partial<RequestError>
  return status !== undefined && Number(status) < 500
}

/**
 * Sends something that may happen only once. When its answer was lost, the same request goes out under the same id
 * again; what was refused, or is another request now, gets a new one. With a `key` the phone remembers it, for new
 * things whose draft outlives the app.
 */
export function createOperation(key?: string) {
  interface Unanswered { request: string, id: SupplyOperationId }
  const kept = key ? personal(key) : undefined
  let unanswered: Unanswered | undefined

  function settle() {
    unanswered = undefined
    kept?.remove()
  }

  return async <Body extends object, Answer>(call: (body: Body & { operation_id: SupplyOperationId }) => Promise<Answer>, body: Body) => {
    const request = JSON.stringify(body)
    unanswered ??= kept?.getRecord<Unanswered>()
    if (unanswered?.request !== request) unanswered = { request, id: createSupplyV2OperationId() }
    kept?.set(unanswered)
    const { id } = unanswered
    try {
      const answer = await call({ ...body, operation_id: id })
      settle()
      return answer
    } catch (error) {
      if (isRefusal(error)) settle()
      throw error
    }
  }
}
