import { onScopeDispose } from 'vue'
import type { Chat } from '@/domain/messages/chat'
import { buildMessageFrame, buildPresenceFrame } from '@/domain/messages/chatFrames'
import { openChat } from '@/domain/messages/openChat'
import type { SharedItem } from '@/domain/sharing/item'
import { onAppEvent } from '@/platform/events'
import { showLoading, toast } from '@/platform/feedback'
import { isOnline } from '@/platform/network'
import { topPage, usePage } from '@/platform/pages'
import { chatSocket } from '@/realtime/socket'
import { waitForAppEvent } from '@/realtime/waitForAppEvent'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import { askForConsent } from '@/session/consent'
import type { Addressee } from './directory'

/** Milliseconds to wait for a reconnect, and for the server's response. */
const RECONNECT_TIMEOUT = 5000
const REPLY_TIMEOUT = 3000

/** Sends an item into a chat once, and opens that chat. */
export function useSharing() {
  const page = usePage()
  const guard = useStaleGuard()
  /** The chosen chat, which the server takes for open until it is told otherwise. */
  let openedChat: Chat | undefined

  function prepareChat(to: Addressee) {
    openedChat = to.chat
    void chatSocket.connect()
  }

  function leaveChat() {
    const frame = openedChat && buildPresenceFrame(openedChat, 'end')
    openedChat = undefined
    if (frame && chatSocket.isConnected) chatSocket.send(frame)
  }
  onScopeDispose(leaveChat)

  const share = useTask(async (to: Addressee, item: SharedItem) => {
    if (!await askForConsent()) return
    const isHere = guard.start()
    const hideLoading = showLoading('分享中…')
    let outcome: Outcome
    try {
      const isOpen = await reachServer()
      if (!isHere()) return // the user has left the page: doesn't send
      const { type, data } = buildMessageFrame(to.chat, { type: item.type, content: String(item.content) })
      const reply = listenForReply(item)
      if (!isOpen || !chatSocket.send({ type, data: { ...data, msn: item.content } })) {
        reply.stop()
        return toast('分享失败，请检查网络连接')
      }
      outcome = await reply.outcome
      if (outcome === 'refused') return
    } finally {
      hideLoading()
    }
    if (outcome === 'delivered') toast('分享成功！', 'success')
    else toast('网络不稳定，请在聊天中确认是否送达')
    if (!isHere() || topPage() !== page) return
    openedChat = undefined // the chat page tells the server itself
    void openChat(to.chat, to.known, { replace: true })
  })

  return { prepareChat, leaveChat, share }
}

/** Waits for the socket if it is reconnecting. */
async function reachServer() {
  if (chatSocket.isConnected || await chatSocket.connect()) return true
  return await isOnline() && waitForAppEvent('socket_open', RECONNECT_TIMEOUT)
}

type Outcome = 'delivered' | 'refused' | 'unknown'

/** Waits for the message's echo or a refusal. Without either, the outcome is unknown. */
function listenForReply({ type, content }: SharedItem) {
  let finish = (_outcome: Outcome) => {}
  const outcome = new Promise<Outcome>((resolve) => { finish = resolve })
  const timer = setTimeout(() => finish('unknown'), REPLY_TIMEOUT)
  const stops = [
    onAppEvent('chat', ({ msn, msn_type }) => { if (Number(msn_type) === type && String(msn) === String(content)) finish('delivered') }),
    onAppEvent('err_tip', () => { void refuse() }), // this event has shown a toast already
    onAppEvent('socket_error_message', ({ message, status }) => { if (status !== 200) void refuse(message) }),
  ]
  let isOver = false
  /** The refusal may be about another frame. Then the echo arrives first. */
  async function refuse(reason = '') {
    if (!await chatSocket.flush() || isOver) return
    toast(reason)
    finish('refused')
  }
  function stop() {
    isOver = true
    clearTimeout(timer)
    for (const stopListening of stops) stopListening()
  }
  void outcome.then(stop)
  return { outcome, stop }
}
