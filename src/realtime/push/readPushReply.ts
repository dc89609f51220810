import { firstNonEmptyText, isRecord } from '@/domain/fields'
import { getErrorMessage, LOGIN_EXPIRED_STATUSES } from '@/session/errors'
import type { PushOperation } from './outbox'

/**
 * `nothingChanged`: the server has accepted the request, but has bound or unbound no phone. `unknownPhone`: the server
 * doesn't know this phone.
 */
export type Outcome = 'done' | 'nothingChanged' | 'unknownPhone' | 'failed'

interface PushResult {
  outcome: Outcome
  /** Whether the same call may succeed later. */
  retryable: boolean
  /** For the log. */
  reason: string
}

const TEMPORARY_STATUSES = [408, 425, 429]

/** Reads the result of a push operation: the server's reply, or the error of the request. */
export function readPushReply(operation: PushOperation['operation'], reply: unknown): PushResult {
  const outer = toRecord(reply)
  const inner = toRecord(outer.data)
  const isAccepted = Number(outer.status) === 200
  const status = [outer, inner]
    .flatMap(({ status, statusCode, code }) => [status, statusCode, code])
    .find(value => value != null && value !== '' && Number.isFinite(Number(value)))
  const serverRetryable = [inner.retryable, outer.retryable].find(value => typeof value === 'boolean')
  const retryable = !isAccepted && (serverRetryable ?? !isFinal(Number(status)))
  const gateway_code = firstNonEmptyText(outer.gateway_code, inner.gateway_code)
  const request_id = firstNonEmptyText(outer.request_id, inner.request_id)

  function findOutcome(): Outcome {
    // A report only sends the phone's push token, so the number of changed phones doesn't matter.
    const hadEffect = operation === 'report' || Number(inner.affected_devices) >= 1
    if (isAccepted && hadEffect) return 'done'
    if (gateway_code === 'not_found') return 'unknownPhone'
    return isAccepted ? 'nothingChanged' : 'failed'
  }

  const reason = Object.entries({ status, message: getErrorMessage(reply, ''), gateway_code, request_id, retryable })
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([name, value]) => `${name}=${value}`)
    .join(', ')
  return { outcome: findOutcome(), retryable, reason }
}

/** Whether the same request would fail again. */
const isFinal = (status: number) =>
  LOGIN_EXPIRED_STATUSES.includes(status) || (status >= 400 && status < 500 && !TEMPORARY_STATUSES.includes(status))

const toRecord = (value: unknown) => (isRecord(value) ? value : {})
