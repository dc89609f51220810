import { onScopeDispose } from 'vue'
import { buildMessageFrame } from '@/domain/messages/chatFrames'
import { readContent } from '@/domain/messages/content'
import type { Draft } from '@/domain/messages/draft'
import { isLocalCopy } from '@/domain/messages/message'
import type { LocalCopy, Message } from '@/domain/messages/message'
import {
  isMentionAllError,
  isQuotedMessageDeletedError,
  isQuotedMessageError,
  isQuotedMessageWithdrawnError,
} from '@/domain/refusals'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { getServerTime } from '@/platform/serverTime'
import { createUuid } from '@/platform/uuid'
import { askForConsent, hasAppPrivacyConsent } from '@/session/consent'
import { getWriteObstacle, isChatIdKnown } from './room'
import type { Room } from './room'
import {
  addCopy,
  changeCopy,
  deleteMessages,
  QUOTE_DELETED_TEXT,
  QUOTE_WITHDRAWN_TEXT,
  removeEntry,
} from './timeline/timeline'

/** Milliseconds to wait for an echo before the app looks for the message in the history. */
const ECHO_TIMEOUT = 30_000

/** The room that sent the last frame. The server's refusals name neither a room nor a message. */
let lastSendingRoom: Room | undefined

/** The parts of a message that are sent. */
export const toDraft = ({ type, content, answered, mentions }: Draft): Draft => ({ type, content, answered, mentions })

export const toMessageContent = ({ type, content, answered, mentions }: Draft) => ({
  ...readContent({ msn_type: type, msn: content }),
  answered,
  mentions,
})

/** If the server refuses a message because the quoted one is gone: the text that replaces the quoted one. */
function getRemovalText(reason: string) {
  if (isQuotedMessageWithdrawnError(reason)) return QUOTE_WITHDRAWN_TEXT
  return isQuotedMessageDeletedError(reason) ? QUOTE_DELETED_TEXT : undefined
}

/**
 * Sends messages. Each is shown at once, as a local copy. The server confirms a message by sending it back: its echo
 * replaces the copy. A copy without an echo is marked as undelivered.
 *
 * `loadSince` loads all messages since the one with this id, and returns whether that succeeded. `restoreDraft` puts a
 * refused message back into the composer. It returns false if the composer contains a reply to another message.
 */
export function useOutbox(
  room: Room,
  loadSince: (id: number) => Promise<boolean>,
  restoreDraft: (draft: Draft) => boolean,
) {
  const echoTimers = new Set<ReturnType<typeof setTimeout>>()
  onScopeDispose(() => echoTimers.forEach(clearTimeout))
  /** Keys of copies that were sent on the current connection. */
  const sentKeys = new Set<string>()
  useAppEvent('socket_open', () => sentKeys.clear())

  const getCopies = () => room.timeline.entries.filter(isLocalCopy)
  const getCopy = (key: string) => getCopies().find(copy => copy.key === key)
  function updateCopy(key: string, changes: Partial<LocalCopy>) {
    room.timeline = changeCopy(room.timeline, key, changes)
  }
  const setUndelivered = (key: string, undelivered: boolean) => updateCopy(key, { undelivered })

  /** Whether the user may write here now. If not, a toast says why. */
  function mayWrite() {
    const reason = getWriteObstacle(room) || (isChatIdKnown(room) ? '' : '群组信息加载中，请稍后再试')
    toast(reason) // does nothing for an empty text
    return !reason
  }

  /**
   * Appends the message to the timeline, and scrolls to it. `preview` is the URL of a picture or video on this phone.
   * Returns the key of the copy.
   */
  function appendCopy(draft: Draft, preview?: string) {
    const key = createUuid()
    // In groups, the server's messages have the user's name in the group.
    const sender = room.timeline.entries.findLast(({ isOwn }) => isOwn)?.sender ?? room.me
    const time = Math.floor(getServerTime() / 1000)
    room.timeline = addCopy(room.timeline, { ...toMessageContent(draft), key, preview, time, isOwn: true, sender })
    room.followsNewest = true
    room.unseenCount = 0
    return key
  }

  function sendFrame(draft: Draft) {
    const { sendIntroduction } = room
    room.sendIntroduction = undefined // before the call, because it calls `sendFrame` again
    const isIntroductionDue = sendIntroduction?.() === false
    if (isIntroductionDue) room.sendIntroduction = sendIntroduction // with the next message
    lastSendingRoom = room
    if (room.connection.send(buildMessageFrame(room.chat, draft))) return true
    if (hasAppPrivacyConsent()) toast('发送失败，请检查网络连接')
    else void askForConsent()
    room.connection.connect()
    return false
  }

  function awaitEcho(key: string) {
    sentKeys.add(key)
    const timer = setTimeout(() => {
      echoTimers.delete(timer)
      void handleMissingEcho(key)
    }, ECHO_TIMEOUT)
    echoTimers.add(timer)
  }

  /** Perhaps only the echo was lost. So this reconnects and loads the history, where the echo replaces the copy. */
  async function handleMissingEcho(key: string) {
    const copy = getCopy(key)
    if (!copy) return
    room.connection.reconnect()
    await loadSince(copy.after)
    setUndelivered(key, true) // does nothing if the copy was replaced
  }

  /** Returns whether the message was sent. If not, it isn't shown either. */
  function send(draft: Draft) {
    if (!mayWrite() || !sendFrame(draft)) return false
    awaitEcho(appendCopy(draft))
    return true
  }

  /** Sends a message that is shown already, such as a picture after its upload. */
  function sendCopy(key: string, draft: Draft) {
    updateCopy(key, { ...toMessageContent(draft), undelivered: false })
    if (sendFrame(draft)) awaitEcho(key)
    else setUndelivered(key, true)
  }

  /**
   * Before a retry, checks whether the server has the message after all, so that it isn't sent twice. Returns the copy
   * only if it doesn't. During the check, the copy is shown as being sent.
   */
  async function checkUndelivered({ key, after }: Pick<LocalCopy, 'key' | 'after'>) {
    setUndelivered(key, false)
    const isHistoryLoaded = await loadSince(after)
    const copy = getCopy(key) // undefined if its echo has replaced it
    setUndelivered(key, true)
    if (copy && !isHistoryLoaded) toast('网络不可用，请稍后再试')
    return isHistoryLoaded ? copy : undefined
  }

  /** Moves a message from the timeline back into the composer. Returns false if `restoreDraft` does. */
  function moveToComposer(copy: LocalCopy) {
    const isRestored = restoreDraft(toDraft(copy))
    if (isRestored) room.timeline = removeEntry(room.timeline, copy.key)
    return isRestored
  }

  /**
   * A refusal doesn't name its message. The server handles frames in order, so it concerns the first message without an
   * echo. If the history has that message, the refusal was about something else.
   */
  async function findRefusedCopy() {
    // A copy without content is still being uploaded.
    const oldestPendingCopy = getCopies().find(({ undelivered, content }) => !undelivered && content)
    if (!oldestPendingCopy) return undefined
    const hasServerHandledAll = await room.connection.flush()
    if (!hasServerHandledAll || !(await loadSince(oldestPendingCopy.after))) return undefined
    const copy = getCopy(oldestPendingCopy.key) // undefined if its echo has replaced it
    return copy?.undelivered ? undefined : copy
  }

  async function handleRefusal(reason: string) {
    const refusedCopy = await findRefusedCopy()
    if (!refusedCopy) return
    const { key, kind, answered: quotedMessage, mentions } = refusedCopy
    const removalText = getRemovalText(reason)
    if (quotedMessage && removalText) {
      room.timeline = deleteMessages(room.timeline, new Map([[String(quotedMessage.id), removalText]]))
    }
    // Without the quoted message or the mention that the server refuses, a retry can succeed.
    const correction = {
      answered: isQuotedMessageError(reason) ? undefined : quotedMessage,
      mentions: isMentionAllError(reason) ? [] : mentions,
    }
    const isInComposer = kind === 'text' && moveToComposer({ ...refusedCopy, ...correction })
    if (!isInComposer) updateCopy(key, { ...correction, undelivered: true })
    const groupName = room.group.remark || room.group.name
    toast(room.visible || !groupName ? reason : `${groupName}：${reason}`) // the user may be in another chat by now
  }

  let refusalQueue = Promise.resolve()
  function onRefusal(reason: string) {
    if (lastSendingRoom === room) refusalQueue = refusalQueue.then(() => handleRefusal(reason))
  }
  useAppEvent('err_tip', onRefusal)
  useAppEvent('socket_error_message', ({ status, message }) => {
    if (status !== 200) onRefusal(message) // 200: a reply without a text, which refuses nothing
  })

  /**
   * An own message that belongs to no copy was written on another phone, or the server has replaced the whole text of a
   * copy. It handles frames in order: after `flush`, the copy that still has no echo is the replaced one.
   */
  async function removeReplacedCopy({ id, type }: Message) {
    // The echo of a copy that is sent during `flush`, such as a picture after its upload, may come later.
    const keysBefore = new Set(sentKeys)
    const isAwaitingEcho = ({ key, undelivered }: LocalCopy) => keysBefore.has(key) && sentKeys.has(key) && !undelivered
    const findReplacedCopy = () =>
      getCopies().find(copy => isAwaitingEcho(copy) && copy.type === type && copy.after < id)
    if (!findReplacedCopy() || !(await room.connection.flush())) return
    await refusalQueue // a refused copy returns to the composer
    const replacedCopy = findReplacedCopy()
    if (replacedCopy) room.timeline = removeEntry(room.timeline, replacedCopy.key)
  }

  return {
    mayWrite,
    send,
    removeReplacedCopy,
    appendCopy,
    sendCopy,
    setUndelivered,
    updateCopy,
    checkUndelivered,
    moveToComposer,
  }
}

export type Outbox = ReturnType<typeof useOutbox>
