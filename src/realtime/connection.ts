import type { openSocket, Socket, SocketClosing } from '@/platform/socket'

const OPEN_WITHIN = 15_000
const PING_EVERY = 20_000
const LONGEST_SILENCE = 45_000

interface Listeners {
  open: () => void
  /** Returns whether the message shows that the connection works. */
  message: (text: string) => boolean
  /** The server or the network has closed the connection. */
  closed: (info: SocketClosing) => void
  failed: (error: unknown) => void
}

/** One connection, from the attempt to its end. It ends once, by `closed`, `failed` or `drop()`. Later events of its socket are ignored. */
export class Connection {
  isOpen = false
  /** Resolves with `true` when the connection is open, and with `false` if it ends before that. */
  readonly opened: Promise<boolean>

  #on: Listeners
  #socket?: Socket
  #ended = false
  #heardAt = 0
  #tellOpened!: (open: boolean) => void
  #openTimeout: ReturnType<typeof setTimeout>
  #heartbeat?: ReturnType<typeof setInterval>

  constructor(url: string, open: typeof openSocket, on: Listeners) {
    this.#on = on
    this.opened = new Promise((resolve) => { this.#tellOpened = resolve })
    this.#openTimeout = setTimeout(() => this.fail(new Error(`WebSocket 连接超过 ${OPEN_WITHIN}ms 未打开`)), OPEN_WITHIN)
    try {
      this.#socket = open(url, {
        open: () => this.#begin(),
        message: (text) => { if (!this.#ended && on.message(text)) this.#heardAt = performance.now() },
        error: error => this.fail(error),
        close: (info) => { if (this.#end()) on.closed(info) },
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
    if (this.drop()) this.#on.failed(error)
  }

  /** Closes the connection without calling the listeners. Returns `false` if it had already ended. */
  drop() {
    if (!this.#end()) return false
    try {
      this.#socket?.close(1000, 'client reset')
    } catch (error) {
      console.warn('[socket] the old line could not be closed', error)
    }
    return true
  }

  #begin() {
    if (this.#ended) return
    clearTimeout(this.#openTimeout)
    this.isOpen = true
    this.#heardAt = performance.now()
    this.#heartbeat = setInterval(() => this.#beat(), PING_EVERY)
    this.#on.open()
    this.#tellOpened(true)
  }

  #beat() {
    if (performance.now() - this.#heardAt > LONGEST_SILENCE) return this.fail(new Error('WebSocket 心跳响应超时'))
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
    this.#tellOpened(false)
    return true
  }
}
