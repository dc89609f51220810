import { onScopeDispose } from 'vue'
import { buildMessageFrame } from '@/domain/messages/chatFrames'
import { readContent } from '@/domain/messages/content'
import type { Draft } from '@/domain/messages/draft'
import { isCopy } from '@/domain/messages/message'
import type { Copy } from '@/domain/messages/message'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { getServerTime } from '@/platform/serverTime'
import { createUuid } from '@/platform/uuid'
import { askForConsent, hasAppPrivacyConsent } from '@/session/consent'
import { isKnown } from './room'
import type { Room } from './room'
import { addCopy, ANSWERED_DELETED, ANSWERED_WITHDRAWN, changeCopy, deleteMessages, removeEntry } from './timeline/timeline'

/** Milliseconds without an echo after which the app asks the server whether it has the message. */
const ECHO_TIMEOUT = 30_000

/** The room that sent the last frame. A refusal doesn't name its message, but follows right after it. */
let lastRoom: Room | undefined

export const draftOf = ({ type, content, answered, mentions }: Copy): Draft => ({ type, content, answered, mentions })

export const contentOf = ({ type, content, answered, mentions }: Draft) =>
  ({ ...readContent({ msn_type: type, msn: content }), answered, mentions })

/**
 * Sends messages. Each shows at once, and is marked if it isn't delivered.
 *
 * `readSince` loads all messages since the one with this id, and returns whether that succeeded. `restoreDraft` puts a
 * refused message back into the composer, and returns whether there was room for it.
 */
export function useSending(room: Room, readSince: (id: number) => Promise<boolean>, restoreDraft: (draft: Draft) => boolean) {
  const echoTimers = new Set<ReturnType<typeof setTimeout>>()
  onScopeDispose(() => echoTimers.forEach(clearTimeout))

  const updateCopy = (key: string, copy: Partial<Copy>) => { room.timeline = changeCopy(room.timeline, key, copy) }
  const setUndelivered = (key: string, undelivered: boolean) => updateCopy(key, { undelivered })
  const getCopy = (key: string) => room.timeline.entries.filter(isCopy).find(copy => copy.key === key)

  /** Whether the user may write here now. If not, a toast says why. */
  function mayWrite() {
    const obstacle = room.removal || room.mute || (isKnown(room) ? '' : '群组信息加载中，请稍后再试')
    toast(obstacle)
    return !obstacle
  }

  /** Appends the message to the timeline, and scrolls to it. */
  function appendCopy(draft: Draft, preview?: string) {
    const key = createUuid()
    const sender = room.timeline.entries.findLast(({ own }) => own)?.sender ?? room.me
    room.timeline = addCopy(room.timeline, { ...contentOf(draft), key, preview, time: Math.floor(getServerTime() / 1000), own: true, sender })
    room.following = true
    room.unseen = 0
    return key
  }

  function sendFrame(draft: Draft) {
    const { opening } = room
    room.opening = undefined // `opening` sends a frame, too
    opening?.()
    lastRoom = room
    if (room.line.send(buildMessageFrame(room.chat, draft))) return true
    if (hasAppPrivacyConsent()) toast('发送失败，请检查网络连接')
    else void askForConsent()
    room.line.connect()
    return false
  }

  function awaitEcho(key: string) {
    const timer = setTimeout(() => {
      echoTimers.delete(timer)
      void giveUp(key)
    }, ECHO_TIMEOUT)
    echoTimers.add(timer)
  }

  /** Only the echo may have been lost: reconnects and reads the history. */
  async function giveUp(key: string) {
    const copy = getCopy(key)
    if (!copy) return
    room.line.renew()
    await readSince(copy.after)
    setUndelivered(key, true)
  }

  /** Returns whether the message was sent. If not, it isn't shown either. */
  function send(draft: Draft) {
    if (!mayWrite() || !sendFrame(draft)) return false
    awaitEcho(appendCopy(draft))
    return true
  }

  /** Sends a message that is shown already, such as a picture after its upload. */
  function sendShown(key: string, draft: Draft) {
    updateCopy(key, { ...contentOf(draft), undelivered: false })
    if (sendFrame(draft)) awaitEcho(key)
    else setUndelivered(key, true)
  }

  /**
   * Returns the message only if the server really doesn't have it, so that it isn't sent twice. Meanwhile it is shown
   * as being sent.
   */
  async function checkUndelivered({ key, after }: Copy) {
    setUndelivered(key, false)
    const isRead = await readSince(after)
    const copy = getCopy(key)
    setUndelivered(key, true)
    if (copy && !isRead) toast('网络不可用，请稍后再试')
    return isRead ? copy : undefined
  }

  /** Moves the message from the timeline back into the composer, if that has room for it. */
  function takeBack(copy: Copy) {
    const isBack = restoreDraft(draftOf(copy))
    if (isBack) room.timeline = removeEntry(room.timeline, copy.key)
    return isBack
  }

  /**
   * The server handles frames in order, so a refusal concerns the first message without an echo. If the history has
   * that message, the refusal was about something else.
   */
  async function handleRefusal(reason: string) {
    const first = room.timeline.entries.filter(isCopy).find(({ undelivered, content }) => !undelivered && content)
    if (!first || !await room.line.flush() || !await readSince(first.after)) return
    const refused = getCopy(first.key)
    if (!refused || refused.undelivered) return
    const { key, kind, answered, mentions } = refused
    if (answered && /引用消息(不存在|已撤回)/.test(reason)) {
      room.timeline = deleteMessages(room.timeline, new Map([[String(answered.id), reason.includes('撤回') ? ANSWERED_WITHDRAWN : ANSWERED_DELETED]]))
    }
    // A quote or a mention that was refused once would always be. Removes it, so that the text can be sent alone.
    const corrected = { answered: reason.includes('引用') ? undefined : answered, mentions: reason === '您没有权限@所有人' ? [] : mentions }
    if (kind !== 'text' || !takeBack({ ...refused, ...corrected })) updateCopy(key, { ...corrected, undelivered: true })
    toast(reason)
  }

  let refusals = Promise.resolve()
  const onRefusal = (reason: string) => { if (lastRoom === room) refusals = refusals.then(() => handleRefusal(reason)) }
  useAppEvent('err_tip', onRefusal)
  useAppEvent('socket_error_message', ({ status, message }) => { if (status !== 200) onRefusal(message) })

  return { mayWrite, send, appendCopy, sendShown, setUndelivered, updateCopy, checkUndelivered, takeBack }
}

export type Sending = ReturnType<typeof useSending>
