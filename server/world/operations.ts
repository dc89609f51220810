import type { World } from '.'
import { state } from './state'

const answered = state('operations', () => new Map<string, unknown>())

/** For a call that comes again when its answer was lost: it is done once, and answered alike. */
export function once<Answer>(world: World, uid: number, operation_id: unknown, work: () => Answer): Answer {
  if (!operation_id) return work()
  const known = answered.of(world)
  const key = `${uid} ${String(operation_id)}`
  if (!known.has(key)) {
    const answer = work()
    known.set(key, answer)
    if (answer instanceof Promise) answer.catch(() => known.delete(key))
  }
  return known.get(key) as Answer
}
