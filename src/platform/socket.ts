import { addHostToPaths } from './serverFiles'

/** A WebSocket that throws instead of losing messages. */
export interface Socket {
  /** Throws if the socket isn't open. */
  send: (text: string) => void
  close: (code: number, reason: string) => void
}

export interface SocketClosing {
  code: number
  reason: string
}

export interface SocketListeners {
  open: () => void
  message: (text: string) => void
  error: (error: unknown) => void
  close: (info: SocketClosing) => void
}

/** The listeners run only after the function has returned. */
export function openSocket(url: string, { open, message, error, close }: SocketListeners): Socket {
  const socket = new WebSocket(url)
  socket.onopen = open
  // In an installed app, a file's path without a host would point to the phone.
  socket.onmessage = ({ data }) => message(addHostToPaths(String(data), url))
  socket.onerror = error
  socket.onclose = ({ code, reason }) => close({ code, reason })
  return {
    send(text) {
      // Browsers silently drop messages to a closing socket.
      if (socket.readyState !== WebSocket.OPEN) throw new Error('the socket is not open')
      socket.send(text)
    },
    close: (code, reason) => socket.close(code, reason),
  }
}
