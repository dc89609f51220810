import type { openSocket, Socket, SocketClosing } from '@/platform/socket'

const OPEN_WITHIN = 15_000
const PING_EVERY = 20_000
const LONGEST_SILENCE = 45_000

interface Listeners {
  open: () => void
  /** Answers whether the message counts as a sign of life. */
  message: (text: string) => boolean
  /** The other side, or the network, has hung up. */
  closed: (info: SocketClosing) => void
  failed: (error: unknown) => void
}

/**
 * One connection, from the attempt to its end. It ends once: by `closed`, by `failed` or by `drop()`,
 * and whatever the old line still reports after that is heard by nobody.
 */
export class Connection {
  isOpen = false
  /** Answers true once it is open, false when it ended before. */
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
      queueMicrotask(() => this.fail(error)) // whoever opens it must have it in hand first
    }
  }

  /** Throws when it can't be written. */
  write(text: string) {
    this.#socket!.send(text)
  }

  fail(error: unknown) {
    if (this.drop()) this.#on.failed(error)
  }

  /** Hangs up without a word to the listeners. Answers whether there was something to end. */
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
