import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer } from 'ws'
import type { WebSocket } from 'ws'
import type { Controls } from './controls'
import * as families from './families'
import { writeLoosely } from './loosely'
import { Refusal } from './routes'
import type { Fields, Frame } from './routes'
import type { World } from './world'

const handlers = Object.assign({}, ...Object.values(families).map(({ frames }) => frames)) as typeof families.auth.frames

/** Manages all socket connections. */
export function createSockets(world: World, controls: Controls, log: (text: string) => void) {
  const server = new WebSocketServer({ noServer: true })
  /** User id → sockets and their login tokens. */
  const connected = new Map<number, Map<WebSocket, string>>()

  const send = (uid: number, frame: Frame) => {
    const sockets = connected.get(uid)
    if (!sockets?.size) return
    const text = JSON.stringify(frame)
    const deliver = (written: string) => {
      for (const [socket, token] of sockets) {
        if (world.findUserByToken(token)) socket.send(written)
        else socket.close()
      }
    }
    if (!controls.looseReplies) return deliver(text)
    void import('./variants').then(({ writeInAnotherForm }) => {
      const { type, data } = JSON.parse(text) as Frame
      deliver(JSON.stringify({ type, data: writeLoosely(writeInAnotherForm(`frame ${type}`, data)) }))
    })
  }

  async function receive(socket: WebSocket, token: string, text: string) {
    const user = world.findUserByToken(token)
    if (!user) return socket.close()
    const sendFrame = (frame: object) => socket.send(JSON.stringify(frame))
    let type: string, data: Fields
    try {
      ({ type, data = {} } = JSON.parse(text))
    } catch {
      return sendFrame({ status: 400, message: '消息格式错误' })
    }
    controls.watch.frame(type, data)
    if (type === 'ping') return sendFrame({ type: 'ping', data: {} })
    if (!Object.hasOwn(handlers, type)) {
      controls.unknownPaths.push(`frame ${type}`)
      log(`Nobody answers the frame ${type}`)
      return sendFrame({ status: 400, message: `消息类型不存在：${type}` })
    }
    try {
      await handlers[type]!({ world, user, data, send, log, line: socket })
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(`The frame ${type} failed:`, error)
      sendFrame({ status: 400, message: error instanceof Refusal ? error.message : '服务器开小差了，请稍后再试' })
    }
  }

  return {
    send,

    /** Accepts only the app's upgrade requests. Others belong to Vite, for example. */
    upgrade(request: IncomingMessage, line: Duplex, head: Buffer) {
      const { searchParams } = new URL(request.url ?? '', 'http://localhost')
      if (searchParams.get('type') !== 'user') return
      line.on('error', () => line.destroy()) // a client that leaves during the upgrade must not end the server
      const token = searchParams.get('token') ?? ''
      const user = world.findUserByToken(token)
      if (!user) return line.end('HTTP/1.1 401 Unauthorized\r\n\r\n')
      server.handleUpgrade(request, line, head, (socket) => {
        const own = connected.get(user.uid) ?? new Map<WebSocket, string>()
        connected.set(user.uid, own.set(socket, token))
        socket.on('close', () => {
          own.delete(socket)
          world.openChats.delete(socket)
        })
        socket.on('error', () => socket.terminate())
        socket.on('message', (message) => { void receive(socket, token, String(message)) })
      })
    },

    /** Number of open connections of a user. */
    linesOf: (uid: number) => [...connected.get(uid)?.keys() ?? []].filter(socket => socket.readyState === socket.OPEN).length,

    /** Simulates a network failure for one user, or for all. */
    cut(uid?: number) {
      for (const [owner, sockets] of connected) {
        if (uid === undefined || owner === uid) for (const socket of sockets.keys()) socket.terminate()
      }
    },
  }
}
