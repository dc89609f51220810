import type { openSocket, Socket, SocketClosing } from '@/platform/socket'

const OPEN_TIMEOUT = 15_000
/** Milliseconds. Some servers don't reply to pings. */
const FIRST_REPLY_TIMEOUT = 2000
const PING_INTERVAL = 20_000
/** Milliseconds without any message after which the connection counts as lost, although it looks open. */
const SILENCE_TIMEOUT = 45_000

interface Listeners {
  onOpen: () => void
  /** Returns `false` for a message that doesn't prove that the connection still works. */
  onMessage: (text: string) => boolean
  /** The server or the network has closed the connection. */
  onClosed: (info: SocketClosing) => void
  onFailed: (error: unknown) => void
}

/**
 * One connection, from the attempt to its end. It ends once, by `onClosed`, `onFailed` or `drop()`. Later events of its
 * socket are ignored.
 */
export class Connection {
  isOpen = false
  /** When the server accepted the connection, by `performance.now()`. */
  acceptedAt?: number
  /** Resolves with `true` when the connection is open, and with `false` if it ends before that. */
  readonly opened: Promise<boolean>

  #listeners: Listeners
  #socket?: Socket
  #ended = false
  #lastMessageAt = 0
  #resolveOpened!: (open: boolean) => void
  #openTimeout: ReturnType<typeof setTimeout>
  #heartbeat?: ReturnType<typeof setInterval>

  /** With `awaitReply`, the connection opens when the server replies to a ping, or after `FIRST_REPLY_TIMEOUT`. */
  constructor(url: string, open: typeof openSocket, listeners: Listeners, { awaitReply = false } = {}) {
    this.#listeners = listeners
    this.opened = new Promise(resolve => {
      this.#resolveOpened = resolve
    })
    this.#openTimeout = setTimeout(
      () => this.fail(new Error(`WebSocket 连接超过 ${OPEN_TIMEOUT}ms 未打开`)),
      OPEN_TIMEOUT,
    )
    try {
      this.#socket = open(url, {
        open: () => {
          this.acceptedAt = performance.now()
          if (!awaitReply) return this.#handleOpen()
          this.#sendPing()
          setTimeout(() => this.#handleOpen(), FIRST_REPLY_TIMEOUT)
        },
        message: text => {
          if (this.acceptedAt !== undefined) this.#handleOpen()
          if (!this.#ended && listeners.onMessage(text)) this.#lastMessageAt = performance.now()
        },
        error: error => this.fail(error),
        close: info => {
          if (this.#end()) listeners.onClosed(info)
        },
      })
    } catch (error) {
      queueMicrotask(() => this.fail(error)) // the caller needs this instance before its listeners run
    }
  }

  /** Throws if the socket can't send. */
  write(text: string) {
    this.#socket!.send(text)
  }

  fail(error: unknown) {
    if (this.drop()) this.#listeners.onFailed(error)
  }

  /** Closes the connection without calling the listeners. Returns `false` if it had already ended. */
  drop() {
    if (!this.#end()) return false
    try {
      this.#socket?.close(1000, 'client reset')
    } catch (error) {
      console.warn('[socket] the old connection could not be closed', error)
    }
    return true
  }

  #handleOpen() {
    if (this.#ended || this.isOpen) return
    clearTimeout(this.#openTimeout)
    this.isOpen = true
    this.#lastMessageAt = performance.now()
    this.#heartbeat = setInterval(() => this.#checkHeartbeat(), PING_INTERVAL)
    this.#listeners.onOpen()
    this.#resolveOpened(true)
  }

  #checkHeartbeat() {
    if (performance.now() - this.#lastMessageAt > SILENCE_TIMEOUT) this.fail(new Error('WebSocket 心跳响应超时'))
    else this.#sendPing()
  }

  #sendPing() {
    try {
      this.write('{"type":"ping","data":{}}')
    } catch (error) {
      this.fail(error)
    }
  }

  #end() {
    if (this.#ended) return false
    this.#ended = true
    this.isOpen = false
    clearTimeout(this.#openTimeout)
    clearInterval(this.#heartbeat)
    this.#resolveOpened(false)
    return true
  }
}
