import { bindPushInstallation, reportPushInstallation, unbindPushInstallation } from '@/api/push'
import { outbox } from './outbox'
import type { PushOperation } from './outbox'
import { readPushReply } from './readPushReply'
import type { Outcome } from './readPushReply'

const calls: Record<
  PushOperation['operation'],
  (body: PushOperation['body'], loginToken?: string, timeout?: number) => Promise<unknown>
> = {
  report: reportPushInstallation,
  bind: bindPushInstallation,
  unbind: unbindPushInstallation,
}

/** Sends the request once. Keeps it in the outbox if it may succeed later. */
export async function sendOperation(
  { operation_id, operation, body, attempt }: PushOperation,
  loginToken?: string,
  timeout?: number,
): Promise<Outcome> {
  const reply = await calls[operation](body, loginToken, timeout).catch((error: unknown) => error)
  const { outcome, retryable, reason } = readPushReply(operation, reply)
  // A missing request was cancelled, because the login has ended.
  if (outcome === 'done') return outbox.remove(operation_id) ? 'done' : 'failed'
  if (retryable) outbox.postpone(operation_id)
  else outbox.remove(operation_id)
  console.warn(`[push] ${operation} failed: ${reason}, attempt=${attempt + 1}`)
  return outcome
}
