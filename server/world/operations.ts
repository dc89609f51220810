import type { World } from '.'
import { state } from './state'

const answered = state('operations', () => new Map<string, unknown>())

/** Runs `work` once per operation id, and returns the same result for repeated requests. */
export function once<Answer>(world: World, operation: string, work: () => Answer): Answer {
  const known = answered.of(world)
  if (!known.has(operation)) {
    const result = work()
    known.set(operation, result)
    if (result instanceof Promise) result.catch(() => known.delete(operation))
  }
  return known.get(operation) as Answer
}
