import { onScopeDispose } from 'vue'
import type { Chat } from '@/domain/messages/chat'
import { buildMessageFrame, buildPresenceFrame } from '@/domain/messages/chatFrames'
import { isAlteredText } from '@/domain/messages/isAlteredText'
import { openChat } from '@/domain/messages/openChat'
import type { SharedItem } from '@/domain/sharing/sharedItem'
import { onAppEvent } from '@/platform/events'
import { toast, withLoading } from '@/platform/feedback'
import { isOnline } from '@/platform/network'
import { topPage, usePage } from '@/platform/pages'
import { chatSocket } from '@/realtime/socket'
import { waitForAppEvent } from '@/realtime/waitForAppEvent'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import { askForConsent } from '@/session/consent'
import type { Addressee } from './directory'

/** Milliseconds to wait for a reconnect, and for the server's reply. */
const RECONNECT_TIMEOUT = 5000
const REPLY_TIMEOUT = 3000

/** Sends an item into a chat once, and opens that chat. */
export function useShareToChat() {
  const page = usePage()
  const guard = useStaleGuard()
  /** If it doesn't open after all, `deselectChat` tells the server that the user isn't in it. */
  let selectedChat: Chat | undefined

  function selectChat(addressee: Addressee) {
    selectedChat = addressee.chat
    void chatSocket.connect()
  }

  function deselectChat() {
    const frame = selectedChat && buildPresenceFrame(selectedChat, 'end')
    selectedChat = undefined
    if (frame && chatSocket.isConnected) chatSocket.send(frame)
  }
  onScopeDispose(deselectChat)

  const share = useTask(async (addressee: Addressee, item: SharedItem) => {
    if (!(await askForConsent())) return
    const isCurrent = guard.start()
    const outcome = await withLoading('分享中…', sendItem(addressee.chat, item, isCurrent))
    if (!outcome || outcome === 'refused') return // the user has seen the reason
    if (outcome === 'delivered') toast('分享成功！', 'success')
    else toast('网络不稳定，请在聊天中确认是否送达')
    if (!isCurrent() || topPage() !== page) return
    selectedChat = undefined // the chat page tells the server itself
    void openChat(addressee.chat, addressee.chatDetails, { replace: true })
  })

  return { selectChat, deselectChat, share }
}

/** Returns undefined if nothing was sent: the user has left the page, or a toast says that the phone is offline. */
async function sendItem(chat: Chat, item: SharedItem, isCurrent: () => boolean): Promise<Outcome | undefined> {
  const isConnected = await waitForConnection()
  if (!isCurrent()) return undefined
  const { type, data } = buildMessageFrame(chat, { type: item.type, content: String(item.content) })
  const reply = listenForReply(item)
  // `buildMessageFrame` needs a text, but the id of a product is sent as a number. So `msn` is set again.
  const isSent = isConnected && chatSocket.send({ type, data: { ...data, msn: item.content } })
  if (isSent) return reply.outcome
  reply.stop()
  toast('分享失败，请检查网络连接')
  return undefined
}

/** Waits for the socket if it is reconnecting. */
async function waitForConnection() {
  if (chatSocket.isConnected || (await chatSocket.connect())) return true
  return (await isOnline()) && waitForAppEvent('socket_open', RECONNECT_TIMEOUT)
}

type Outcome = 'delivered' | 'refused' | 'unknown'

/** Waits for the message's echo or a refusal. Without either, the outcome is unknown. */
function listenForReply({ type, content }: SharedItem) {
  let resolveOutcome = (_outcome: Outcome) => {}
  const outcome = new Promise<Outcome>(resolve => {
    resolveOutcome = resolve
  })
  const timer = setTimeout(() => resolveOutcome('unknown'), REPLY_TIMEOUT)
  const unsubscribes = [
    onAppEvent('chat', ({ msn, msn_type }) => {
      if (Number(msn_type) === type && isAlteredText(String(content), msn ?? '')) resolveOutcome('delivered')
    }),
    onAppEvent('err_tip', handleRefusal),
    onAppEvent('socket_error_message', ({ message, status }) => {
      const isRefusal = status !== 200 // 200: a reply without a text
      if (isRefusal) void handleRefusal(message)
    }),
  ]
  let isStopped = false
  /**
   * The refusal may be about another frame. `flush` waits until the server has handled all frames, so in that case the
   * message's echo has arrived by then.
   */
  async function handleRefusal(reason: string) {
    if (!(await chatSocket.flush()) || isStopped) return
    toast(reason) // does nothing for an empty text
    resolveOutcome('refused')
  }
  function stop() {
    isStopped = true
    clearTimeout(timer)
    for (const unsubscribe of unsubscribes) unsubscribe()
  }
  void outcome.then(stop)
  return { outcome, stop }
}
