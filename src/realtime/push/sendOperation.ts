import { bindPushInstallation, reportPushInstallation, unbindPushInstallation } from '@/api/push'
import { judgeReply } from './judgeReply'
import type { Outcome } from './judgeReply'
import { outbox } from './outbox'
import type { PushOperation } from './outbox'

const calls: Record<PushOperation['operation'], (body: PushOperation['body'], token?: string, timeout?: number) => Promise<unknown>> = {
  report: reportPushInstallation,
  bind: bindPushInstallation,
  unbind: unbindPushInstallation,
}

/** Sends the request once. Keeps it in the outbox if it may succeed later. */
export async function sendOperation({ operation_id, operation, body, attempt }: PushOperation, token?: string, timeout?: number): Promise<Outcome> {
  const reply = await calls[operation](body, token, timeout).catch((error: unknown) => error)
  const { outcome, retryable, reason } = judgeReply(operation, reply)
  if (outcome === 'done') return outbox.remove(operation_id) ? 'done' : 'failed' // a missing request was cancelled, because the login has ended
  if (retryable) outbox.postpone(operation_id)
  else outbox.remove(operation_id)
  console.warn(`[push] ${operation} failed: ${reason}, attempt=${attempt + 1}`)
  return outcome
}
