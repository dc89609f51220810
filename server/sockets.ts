import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer } from 'ws'
import type { WebSocket } from 'ws'
import type { Controls } from './controls'
import * as families from './families'
import { Refusal } from './routes'
import type { JsonObject, Frame } from './routes'
import { varyValueFormats } from './varyValueFormats'
import type { World } from './world'

/**
 * The frame handlers of all families, by frame type. Their type is the same in all families, so the cast takes it from
 * any of them.
 */
const handlers = Object.assign(
  {},
  ...Object.values(families).map(({ frameHandlers }) => frameHandlers),
) as typeof families.auth.frameHandlers

/** Manages all socket connections. */
export function createSockets(world: World, controls: Controls, log: (text: string) => void) {
  const server = new WebSocketServer({ noServer: true })
  /** User id → sockets and their login tokens. */
  const socketsByUser = new Map<number, Map<WebSocket, string>>()

  const send = (uid: number, frame: Frame) => {
    const sockets = socketsByUser.get(uid)
    if (!sockets?.size) return
    const text = JSON.stringify(frame)
    const sendText = (frameText: string) => {
      for (const [socket, token] of sockets) {
        if (world.findUserByToken(token)) socket.send(frameText)
        else socket.close()
      }
    }
    if (!controls.varyReplyFormats) return sendText(text)
    void import('./variants').then(({ applyNextVariant }) => {
      const { type, data } = JSON.parse(text) as Frame // the records in `frame` may have changed during the import
      // Sends another known form of this frame, with its values in other formats, such as "1" for 1.
      sendText(JSON.stringify({ type, data: varyValueFormats(applyNextVariant(`frame ${type}`, data)) }))
    })
  }

  async function receive(socket: WebSocket, token: string, text: string) {
    const user = world.findUserByToken(token)
    if (!user) return socket.close()
    const respond = (frame: object) => socket.send(JSON.stringify(frame))
    let type: string, data: JsonObject
    try {
      ;({ type, data = {} } = JSON.parse(text))
    } catch {
      return respond({ status: 400, message: '消息格式错误' })
    }
    controls.hooks.onFrame(type, data)
    if (type === 'ping') return respond({ type: 'ping', data: {} })
    if (!Object.hasOwn(handlers, type)) {
      controls.unknownPaths.push(`frame ${type}`)
      log(`Unknown frame ${type}`)
      return respond({ status: 400, message: `消息类型不存在：${type}` })
    }
    try {
      await handlers[type]!({ world, user, data, send, log, connection: socket })
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(`The frame ${type} failed:`, error)
      respond({ status: 400, message: error instanceof Refusal ? error.message : '服务器开小差了，请稍后再试' })
    }
  }

  return {
    send,

    /** Accepts only the app's upgrade requests. Others belong to Vite, for example. */
    handleUpgrade(request: IncomingMessage, connection: Duplex, head: Buffer) {
      const { searchParams } = new URL(request.url ?? '', 'http://localhost')
      if (searchParams.get('type') !== 'user') return
      // A client that leaves during the upgrade must not end the server.
      connection.on('error', () => connection.destroy())
      const token = searchParams.get('token') ?? ''
      const user = world.findUserByToken(token)
      if (!user) return connection.end('HTTP/1.1 401 Unauthorized\r\n\r\n')
      server.handleUpgrade(request, connection, head, socket => {
        const userSockets = socketsByUser.get(user.uid) ?? new Map<WebSocket, string>()
        socketsByUser.set(user.uid, userSockets.set(socket, token))
        socket.on('close', () => {
          userSockets.delete(socket)
          world.openChats.delete(socket)
        })
        socket.on('error', () => socket.terminate())
        socket.on('message', message => {
          void receive(socket, token, String(message))
        })
      })
    },

    /** Number of open connections of a user. */
    countSockets: (uid: number) =>
      [...(socketsByUser.get(uid)?.keys() ?? [])].filter(socket => socket.readyState === socket.OPEN).length,

    /** Simulates a network failure for one user, or for all. */
    disconnect(uid?: number) {
      for (const [owner, sockets] of socketsByUser) {
        if (uid === undefined || owner === uid) for (const socket of sockets.keys()) socket.terminate()
      }
    },
  }
}
