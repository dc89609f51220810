import { getKind } from '@/domain/messages/kinds'
import { isLocalCopy } from '@/domain/messages/message'
import type { Message, TimelineEntry } from '@/domain/messages/message'
import { getServerTime } from '@/platform/serverTime'

/** Seconds after sending in which a message can be withdrawn. */
export const WITHDRAWAL_SECONDS = 120

/**
 * By message id: when the server confirmed a message, in seconds of the server's time. More reliable than the message's
 * own time, which may be minutes off.
 */
const echoTimes = new Map<number, number>()
export function rememberEchoTime({ id }: Message, now = getServerTime()) {
  if (!echoTimes.has(id)) echoTimes.set(id, Math.floor(now / 1000))
}

export function mayWithdraw(message: TimelineEntry, now = getServerTime()): message is Message {
  if (!message.isOwn || isLocalCopy(message) || !getKind(message.kind).canWithdraw) return false
  const sentAt = echoTimes.get(message.id) ?? message.time
  return Math.floor(now / 1000) - sentAt <= WITHDRAWAL_SECONDS
}
