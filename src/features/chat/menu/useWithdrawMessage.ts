import { watch } from 'vue'
import { buildMessageFrame } from '@/domain/messages/chatFrames'
import { WITHDRAWN } from '@/domain/messages/content'
import type { TimelineEntry } from '@/domain/messages/message'
import { onAppEvent } from '@/platform/events'
import { showModal, toast } from '@/platform/feedback'
import { getServerTime } from '@/platform/serverTime'
import { waitForAppEvent } from '@/realtime/waitForAppEvent'
import { useStaleGuard } from '@/screen/useStaleGuard'
import type { Room } from '../room'
import { mayWithdraw, WITHDRAWAL_SECONDS } from './mayWithdraw'

/** Milliseconds to wait for a confirmation or a refusal. After that, the socket is reconnected. */
const REPLY_TIMEOUT = 5000

/**
 * Returns a function that withdraws a message. The message is dimmed until the server confirms. Without a reply, loads
 * the history, and sends the request again if the message is still there. Repeated requests do no harm.
 */
export function useWithdrawMessage(room: Room, loadSince: (id: number) => Promise<boolean>) {
  const isCurrent = useStaleGuard().start() // false after unmount or a login change
  /** Whether the message was withdrawn or deleted. The timeline then has a text that replaces it in quotes. */
  const isGone = (id: number) => room.timeline.removalTextById.has(String(id))

  /**
   * Waits until the message is withdrawn, the server refuses, or the timeout ends. Returns the server's reason after a
   * refusal, otherwise nothing. A refusal doesn't say which message it is about, so any one counts, and the caller
   * checks.
   */
  function waitForRefusal(id: number) {
    return new Promise<string | undefined>(resolve => {
      const stopWatching = watch(
        () => isGone(id),
        () => finish(),
        { flush: 'sync' },
      )
      const timer = setTimeout(finish, REPLY_TIMEOUT)
      const unsubscribers = [
        onAppEvent('err_tip', finish), // with the server's reason
        onAppEvent('socket_error_message', ({ status, message }) => {
          if (status !== 200) finish(message) // 200: a reply without a text, which refuses nothing
        }),
      ]
      function finish(reason?: string) {
        stopWatching()
        clearTimeout(timer)
        for (const stop of unsubscribers) stop()
        resolve(reason)
      }
    })
  }

  /** Replaces a connection that no longer responds, and waits for the new one. */
  function reconnect() {
    if (room.connection.isOpen()) room.connection.reconnect()
    else room.connection.connect()
    return waitForAppEvent('socket_open', REPLY_TIMEOUT)
  }

  async function withdrawWithRetry(id: number) {
    const frame = buildMessageFrame(room.chat, { type: WITHDRAWN, content: String(id) })
    const isFinished = () => isGone(id) || !isCurrent()
    const deadline = getServerTime() + WITHDRAWAL_SECONDS * 1000 // by then the message is certainly too old
    let isHistoryLoaded = false
    for (let attempt = 1; getServerTime() < deadline; attempt++) {
      const reason = room.connection.send(frame) ? await waitForRefusal(id) : undefined
      if (isFinished()) return
      if (!reason) {
        if (attempt === 1) toast('网络不稳定，还没有撤回，正在重试')
        await reconnect()
      }
      isHistoryLoaded = await loadSince(id) // the message may be withdrawn although no confirmation came
      if (isFinished()) return
      if (reason) return toast(reason)
    }
    void showModal({
      content: isHistoryLoaded ? '撤回失败，这条消息仍然可见' : '未收到撤回结果，这条消息可能仍然可见',
      showCancel: false,
    })
  }

  return async (message: TimelineEntry) => {
    if (!mayWithdraw(message)) return toast('该消息不能撤回')
    const { id } = message
    if (room.withdrawingIds.has(id)) return
    if (!room.connection.isOpen()) {
      room.connection.connect()
      return toast('撤回失败，请检查网络连接')
    }
    room.withdrawingIds = new Set([...room.withdrawingIds, id])
    await withdrawWithRetry(id)
    room.withdrawingIds = new Set([...room.withdrawingIds].filter(other => other !== id))
  }
}
