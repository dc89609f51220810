import { findServerFiles } from './serverFiles'

/** A line on which both sides may speak at any time. */
export interface Socket {
  /** Throws when the line is no longer open. */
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

/** The listeners are never called before this has returned. */
export function openSocket(url: string, { open, message, error, close }: SocketListeners): Socket {
  const socket = new WebSocket(url)
  socket.onopen = open
  const read = findServerFiles(url)
  socket.onmessage = ({ data }) => message(read(String(data)))
  socket.onerror = error
  socket.onclose = ({ code, reason }) => close({ code, reason })
  return {
    send(text) {
      // A browser drops without a word what is written to a closing line.
      if (socket.readyState !== WebSocket.OPEN) throw new Error('the socket is not open')
      socket.send(text)
    },
    close: (code, reason) => socket.close(code, reason),
  }
}
