import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { hideBanner } from './banner/messageBanner'
import { clearChatListUpdates } from './chatListUpdates'
import { chatSocket } from './socket'

/** Milliseconds. A login takes several steps, and the chat connects after them. */
const CONNECT_DELAY = 300

/** Connects the chat after a login, and closes it after a logout. Returns a function that stops this. */
export function syncSocketWithLogin(socket = chatSocket) {
  const store = useAppStore()

  function connect(token: string, previousToken: string | null) {
    const isCurrentLogin = token && token === store.token
    if (!isCurrentLogin || !hasAppPrivacyConsent()) return
    if (token !== previousToken) socket.reconnect()
    else if (!socket.isConnected && !socket.isConnecting) void socket.connect()
  }

  return store.$onAction(({ name, args, after }) => {
    if (name === 'LOGIN') {
      const previousToken = store.token
      const [{ token }] = args
      if (token !== previousToken) removeMessages() // the app also repeats `LOGIN` for the current login
      after(() => {
        setTimeout(connect, CONNECT_DELAY, token, previousToken)
      })
    }
    if (name === 'LOGOUT') {
      removeMessages()
      after(() => socket.close())
    }
  }, true) // doesn't end with the component that calls this
}

/** Removes what the next user must not see. */
function removeMessages() {
  clearChatListUpdates()
  hideBanner()
}
