import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { hideBanner } from './banner/messageBanner'
import { clearChatListUpdates } from './chatListUpdates'
import { chatSocket } from './socket'

/** A login takes several steps; the chat connects once it has settled. */
const SETTLE = 300

/** Connects the chat for who signs in, and closes it for who signs out. Answers how to stop. */
export function followLogin(socket = chatSocket) {
  const store = useAppStore()

  function connect(token: string, former: string | null) {
    if (!token || store.token !== token || !hasAppPrivacyConsent()) return
    if (token !== former) socket.reconnect()
    else if (!socket.isConnected && !socket.isConnecting) void socket.connect()
  }

  return store.$onAction(({ name, args, after }) => {
    if (name === 'LOGIN') {
      const former = store.token
      const [{ token }] = args
      after(() => { setTimeout(connect, SETTLE, token, former) })
    }
    if (name === 'LOGOUT') after(() => socket.close())
    if (name === 'LOGOUT' || (name === 'LOGIN' && args[0].token !== store.token)) {
      clearChatListUpdates()
      hideBanner() // the next person doesn't read it
    }
  }, true)
}
