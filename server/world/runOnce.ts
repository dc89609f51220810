import type { World } from '.'
import { worldState } from './worldState'

const operationResults = worldState('operations', () => new Map<string, unknown>())

/**
 * Runs `operation` once per key, and returns the same result for repeated requests. A failed operation can run again.
 */
export function runOnce<Result>(world: World, key: string, operation: () => Result): Result {
  const results = operationResults.of(world)
  if (!results.has(key)) {
    const newResult = operation()
    results.set(key, newResult)
    if (newResult instanceof Promise) newResult.catch(() => results.delete(key))
  }
  return results.get(key) as Result
}
