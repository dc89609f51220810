import { buildMessageFrame } from '@/domain/messages/chatFrames'
import { WITHDRAWN } from '@/domain/messages/content'
import { kindNamed } from '@/domain/messages/kinds'
import { isCopy } from '@/domain/messages/message'
import type { Entry, Message } from '@/domain/messages/message'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import type { Room } from '../room'
import { updateMessage, withdraw } from '../timeline/timeline'

/** In seconds: so long can somebody take back what they have said. */
const LIMIT = 120
/** In ms: a refusal doesn't say what it refuses. One that comes later is about something else. */
const ANSWER = 5000

/** When the phone got its own messages back, in seconds: its clock may be minutes ahead of the server's. */
const sent = new Map<number, number>()
export const rememberEcho = ({ id }: Message, now = Date.now()) => { if (!sent.has(id)) sent.set(id, Math.floor(now / 1000)) }

/** Only what is one's own, and what the server has: everything else has no number to name it by. */
export const mayWithdraw = (message: Entry, now = Date.now()): message is Message =>
  message.own && !isCopy(message) && Boolean(kindNamed(message.kind).canWithdraw)
  && Math.floor(now / 1000) - (sent.get(message.id) ?? message.time) <= LIMIT

/** Takes a message back, as soon as the server has heard of it. */
export function useWithdrawing(room: Room) {
  let last: { message: Message, at: number } | undefined

  function hearRefusal(reason: string) {
    if (last && Date.now() - last.at < ANSWER) {
      const { id, ...before } = last.message
      if (room.chat.kind !== 'group') room.timeline = updateMessage(room.timeline, id, before)
      toast(reason)
    }
    last = undefined
  }
  useAppEvent('err_tip', hearRefusal)
  useAppEvent('socket_error_message', ({ status, message }) => { if (status !== 200) hearRefusal(message) })
  // It is done: what is refused from now on is something else.
  useAppEvent('revoke', ({ log_id, service_log_id }) => { if (String(log_id ?? service_log_id) === String(last?.message.id)) last = undefined })

  return (message: Entry) => {
    if (!mayWithdraw(message)) return toast('该消息不能撤回')
    if (!room.line.send(buildMessageFrame(room.chat, { type: WITHDRAWN, content: String(message.id) }))) {
      room.line.connect()
      return toast('撤回失败，请检查网络连接')
    }
    last = { message, at: Date.now() }
    // In groups the line that tells so is a message of the server's own.
    if (room.chat.kind !== 'group') room.timeline = withdraw(room.timeline, message.id)
  }
}
