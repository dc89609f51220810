import { onScopeDispose } from 'vue'
import { buildMessageFrame } from '@/domain/messages/chatFrames'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { isKnown } from './room'
import type { Room } from './room'
import { isCopy, TEXT } from './timeline/message'
import type { Copy } from './timeline/message'
import { addCopy, changeCopy, removeEntry } from './timeline/timeline'

/** After so long without an echo the person should know. */
const PATIENCE = 30_000

let lastCopy = 0

/** Everything that is sent goes out here. It shows at once, and says so when it doesn't arrive. */
export function useSending(room: Room) {
  const waits = new Set<ReturnType<typeof setTimeout>>()
  onScopeDispose(() => waits.forEach(clearTimeout))

  const mark = (key: string, undelivered: boolean) => { room.timeline = changeCopy(room.timeline, key, { undelivered }) }

  /** Answers whether the person may write here now; if not, they have been told why. */
  function mayWrite() {
    const obstacle = room.removal || room.mute || (isKnown(room) ? '' : '群组信息加载中，请稍后再试')
    toast(obstacle)
    return !obstacle
  }

  /** Puts it at the end of the timeline, and the end into sight. */
  function show(type: number, content: string, preview?: string) {
    const key = `copy${++lastCopy}`
    const sender = room.timeline.findLast(({ own }) => own)?.sender ?? room.me
    room.timeline = addCopy(room.timeline, { key, type, content, preview, time: Math.floor(Date.now() / 1000), own: true, sender })
    room.following = true
    room.unseen = 0
    return key
  }

  function transmit(type: number, content: string) {
    if (room.line.send(buildMessageFrame(room.chat, content, type))) return true
    toast('发送失败，请检查网络连接')
    room.line.connect()
    return false
  }

  function awaitEcho(key: string) {
    const wait = setTimeout(() => {
      waits.delete(wait)
      mark(key, true)
    }, PATIENCE)
    waits.add(wait)
  }

  /** Answers whether it went out. If not, nothing is kept for later. */
  function send(type: number, content: string) {
    if (!mayWrite() || !transmit(type, content)) return false
    awaitEcho(show(type, content))
    return true
  }

  /** Sends what shows already, now that its content is there. */
  function sendShown(key: string, type: number, content: string) {
    room.timeline = changeCopy(room.timeline, key, { content, undelivered: false })
    if (transmit(type, content)) awaitEcho(key)
    else mark(key, true)
  }

  /** Answers the text of what isn't delivered; it leaves the timeline, and the person may send it anew. */
  function takeBack({ key, content }: Copy) {
    room.timeline = removeEntry(room.timeline, key)
    return content
  }

  // Refusals don't say what they refuse. The server takes one frame after the other, so it is the first that waits.
  function hearRefusal(reason: string) {
    const refused = room.timeline.find(entry => isCopy(entry) && !entry.undelivered && entry.content)
    if (!refused) return
    mark(refused.key, true)
    toast(reason)
  }
  useAppEvent('err_tip', hearRefusal)
  useAppEvent('socket_error_message', ({ message }) => hearRefusal(message))

  return { mayWrite, send, sendText: (text: string) => send(TEXT, text), show, sendShown, mark, takeBack }
}
