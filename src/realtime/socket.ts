import { emitAppEvent } from '@/platform/events'
import { isOnline, onNetworkChange, tellOnline } from '@/platform/network'
import { openSocket } from '@/platform/socket'
import type { SocketClosing } from '@/platform/socket'
import { VUE_APP_WS_URL } from '@/session/config'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { Connection } from './connection'
import { receiveFrame } from './frames'
import { hearsOf } from './hearsOf'

declare module '@/platform/events' {
  interface AppEvents {
    /** The chat is connected, for the first time or again. */
    socket_open: void
    /** The server or the network has hung up. */
    socket_close: SocketClosing
    socket_error: unknown
  }
}

/** What is sent to the chat server. */
export interface OutgoingFrame {
  type: string
  data?: object
}

/** Attempts begin at least this far apart. */
const SPACING = 1200
const RECONNECT_AFTER = 300
const LONGEST_PAUSE = 30_000
const ANSWER_WITHIN = 15_000

const phone = { openSocket, isOnline, onNetworkChange }

/**
 * The app's one line to the chat server. It opens for who is signed in and agrees to the privacy policy, while the app is
 * in front and the phone online, and comes back by itself. At most one connection and one planned attempt exist at any time.
 */
export class ChatSocketClient {
  #phone: typeof phone
  #connection?: Connection
  /** The app would like to be connected; only then it comes back by itself. */
  #wanted = false
  #inFront = true
  #wasAway = false
  /** Only what the phone reports as offline holds an attempt back. */
  #online = true
  #planned?: ReturnType<typeof setTimeout>
  #failures = 0
  #lastAttempt = -Infinity
  /** Rises with whatever makes the answer of a network query out of date. */
  #situation = 0
  #returning = false
  #stopNetwork?: () => void

  constructor(using = phone) {
    this.#phone = using
  }

  get isConnected() {
    return this.#connection?.isOpen === true
  }

  get isConnecting() {
    return this.#connection?.isOpen === false
  }

  /** An attempt is under way or planned. */
  get isComing() {
    return this.isConnecting || this.#returning || this.#planned !== undefined
  }

  /** Answers true once the line is open. All who ask during one attempt get the same answer. */
  connect(): Promise<boolean> {
    const { token } = useAppStore()
    if (!token) return Promise.resolve(false)
    this.#wanted = true
    if (!this.#mayConnect()) return Promise.resolve(false)
    if (this.#connection) return this.#connection.opened
    const wait = this.#lastAttempt + SPACING - performance.now()
    if (wait > 0) {
      this.#plan(wait)
      return Promise.resolve(false)
    }
    return this.#open(token).opened
  }

  /** Answers whether the frame went out; nothing is kept for later. */
  send({ type, data = {} }: OutgoingFrame) {
    const connection = this.#connection
    if (!connection?.isOpen) {
      console.warn('WebSocket 未连接，无法发送消息')
      return false
    }
    try {
      connection.write(JSON.stringify({ type, data }))
      return true
    } catch (error) {
      console.error('发送消息失败', error)
      connection.fail(error)
      return false
    }
  }

  /**
   * Resolves when the server has taken all that was sent until now: it takes one frame after the other. Answers false
   * when it doesn't tell.
   */
  async settle() {
    return await this.#ask() && await this.#ask() // the first answer may be that to an earlier question
  }

  /** Whether it answers a sign of life. */
  async #ask() {
    return this.send({ type: 'ping' }) && hearsOf('ping', ANSWER_WITHIN)
  }

  /** The app no longer wants a connection. */
  close() {
    this.#situation += 1
    this.#returning = false
    this.#wanted = false
    this.#failures = 0
    this.#lastAttempt = -Infinity
    this.#drop()
  }

  /** Replaces the connection. Answers whether an attempt is on its way. */
  reconnect() {
    if (!useAppStore().token) {
      this.close()
      return false
    }
    this.#wanted = true
    this.#failures = 0
    this.#drop()
    if (!this.#mayConnect()) return false
    this.#plan(RECONNECT_AFTER)
    return true
  }

  /** An open line stays open, but no new one begins. */
  onAppHide() {
    this.#situation += 1
    this.#returning = false
    this.#inFront = false
    this.#wasAway = true
    this.#cancelPlan()
  }

  /** A line that was left in the background is replaced, even one that still looks open. */
  async onAppShow({ connect = true } = {}) {
    const situation = this.#situation += 1
    const wasAway = this.#wasAway
    this.#inFront = true
    this.#wasAway = false
    this.#returning = connect && Boolean(useAppStore().token) && (wasAway || !this.isConnected)
    if (!connect || !useAppStore().token) return false
    this.#wanted = true

    const online = await this.#phone.isOnline().catch((error) => {
      console.warn('检查网络状态失败', error)
      return this.#online
    })
    if (situation !== this.#situation) return false
    this.#online = online
    this.#returning = false
    if (!online) return false
    return wasAway ? this.reconnect() : this.connect()
  }

  bindNetworkStatusListener() {
    this.#stopNetwork ??= this.#phone.onNetworkChange((online) => {
      const isBack = online && (!this.#online || this.#returning)
      this.#situation += 1
      this.#returning = false
      this.#online = online
      if (!online) this.#drop()
      else if (isBack && this.#wanted && this.#inFront) this.reconnect()
    })
  }

  unbindNetworkStatusListener() {
    this.#stopNetwork?.()
    this.#stopNetwork = undefined
    this.#online = true // nobody would tell when it is back
  }

  #mayConnect() {
    return this.#inFront && this.#online && hasAppPrivacyConsent()
  }

  #open(token: string) {
    this.#cancelPlan()
    this.#lastAttempt = performance.now()
    const connection = new Connection(`${VUE_APP_WS_URL}&token=${token}`, this.#phone.openSocket, {
      open: () => {
        this.#failures = 0
        emitAppEvent('socket_open')
        this.#online = true // this line is the proof: it needs no other
        this.#returning = false
        tellOnline()
      },
      message: (text) => {
        if (useAppStore().token !== token) return false // of a login that is over
        receiveFrame(text)
        return true
      },
      closed: info => this.#lose(() => emitAppEvent('socket_close', info)),
      failed: error => this.#lose(() => emitAppEvent('socket_error', error)),
    })
    this.#connection = connection
    return connection
  }

  #lose(tell: () => void) {
    this.#connection = undefined
    tell()
    if (!this.#wanted || !this.#mayConnect() || this.#planned || !useAppStore().token) return
    this.#plan(Math.min(1000 * 2 ** this.#failures, LONGEST_PAUSE))
    this.#failures += 1
  }

  #drop() {
    this.#cancelPlan()
    this.#connection?.drop()
    this.#connection = undefined
  }

  #plan(wait: number) {
    this.#planned ??= setTimeout(() => {
      this.#planned = undefined
      if (this.#wanted) void this.connect()
    }, wait)
  }

  #cancelPlan() {
    clearTimeout(this.#planned)
    this.#planned = undefined
  }
}

export const chatSocket = new ChatSocketClient()
