import { emitAppEvent } from '@/platform/events'
import { isOnline, onNetworkChange, tellOnline } from '@/platform/network'
import { openSocket } from '@/platform/socket'
import type { SocketClosing } from '@/platform/socket'
import { VUE_APP_WS_URL } from '@/session/config'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { Connection } from './connection'
import { receiveFrame } from './frames'
import { waitForAppEvent } from './waitForAppEvent'

declare module '@/platform/events' {
  interface AppEvents {
    /** The chat is connected, for the first time or again. */
    socket_open: void
    /** The server or the network has closed the connection. */
    socket_close: SocketClosing
    socket_error: unknown
  }
}

export interface OutgoingFrame {
  type: string
  data?: object
}

/** Milliseconds. The shortest time between the starts of two attempts. */
const SPACING = 1200
const RECONNECT_AFTER = 300
const LONGEST_PAUSE = 30_000
const ANSWER_WITHIN = 15_000

const phone = { openSocket, isOnline, onNetworkChange }

/**
 * The app's only connection to the chat server. It is open while a user is signed in and has accepted the privacy policy, the app is in
 * the foreground and the phone is online. It reconnects by itself. There is never more than one connection and one planned attempt.
 */
export class ChatSocketClient {
  #phone: typeof phone
  #connection?: Connection
  /** The app wants to be connected. Only then does it reconnect by itself. */
  #wanted = false
  #inFront = true
  #wasAway = false
  /** `false` only after the phone has reported that it is offline. */
  #online = true
  #planned?: ReturnType<typeof setTimeout>
  #failures = 0
  #lastAttempt = -Infinity
  /** Increases with everything that makes the response of a network query outdated. */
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

  /** An attempt is running or planned. */
  get isComing() {
    return this.isConnecting || this.#returning || this.#planned !== undefined
  }

  /** Resolves with `true` when the connection is open. Calls during one attempt share its result. */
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

  /** Returns whether the frame was sent. A frame that wasn't is dropped. */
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
   * Resolves with `true` when the server has received all frames that were sent until now. It answers in order, so the response to a ping
   * proves it. Resolves with `false` if there is none.
   */
  async flush() {
    return await this.#ask() && await this.#ask() // the first response may be the one to an earlier ping
  }

  /** Whether the server responds to a ping. */
  async #ask() {
    return this.send({ type: 'ping' }) && waitForAppEvent('ping', ANSWER_WITHIN)
  }

  /** Closes the connection for good. */
  close() {
    this.#situation += 1
    this.#returning = false
    this.#wanted = false
    this.#failures = 0
    this.#lastAttempt = -Infinity
    this.#drop()
  }

  /** Replaces the connection. Returns whether an attempt is planned. */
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

  /** An open connection stays open, but no new one is started. */
  onAppHide() {
    this.#situation += 1
    this.#returning = false
    this.#inFront = false
    this.#wasAway = true
    this.#cancelPlan()
  }

  /** Replaces a connection that was left in the background, even if it still looks open. */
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
    this.#online = true // no event would report its return any more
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
        this.#online = true // the open connection proves it
        this.#returning = false
        tellOnline()
      },
      message: (text) => {
        if (useAppStore().token !== token) return false // a frame for the previous login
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
