import type { Person, World } from './world'

/** Untrusted fields of a request. Handlers validate those they need. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Fields = Record<string, any>

/** Reads a field as trimmed text. */
export const textOf = (value: unknown) => String(value ?? '').trim()

export interface Frame {
  type: string
  data?: unknown
}

interface Scene<User> {
  world: World
  /** The signed-in user. */
  user: User
  /** Sends a frame to all connected devices of a user. */
  send: (uid: number, frame: Frame) => void
  /** Prints to the terminal. */
  log: (text: string) => void
}

export interface Call<User = Person> extends Scene<User> {
  /** Parameters of the path: `service/user_info/:uid` gives `params.uid`. */
  params: Record<string, string>
  query: Record<string, string>
  /** Parsed JSON or form data. Uploaded files are `File` objects. */
  body: Fields
  token: string
  /** Origin of the request, such as http://localhost:5173. */
  origin: string
}

/** The part of a call that most functions need. */
export type UserContext = Pick<Call, 'world' | 'user'>
/** The same for routes that are open to visitors. */
export type Viewer = Pick<Call<Person | undefined>, 'world' | 'user'>

export interface FrameCall extends Scene<Person> {
  data: Fields
  /** The device's connection. A user may have several. */
  line: object
}

/**
 * Response of a handler: its data, or a `reply` with a message for the user. Pass a type from `src/api`, so that the compiler
 * checks the response against what the app reads: `routes.get<FeedbackRecord>('feedback/detail/:id', …)`.
 */
type Answer<Data> = Data | Reply<Data> | Promise<Data | Reply<Data>>

export interface Route {
  method: string
  path: string
  forVisitors: boolean
  answer: (call: Call) => unknown
}

/** Creates the routes and frame handlers of one family. */
export function createRoutes() {
  const calls: Route[] = []
  const frames: Record<string, (call: FrameCall) => unknown> = {}
  const everySecondHandlers: ((scene: Pick<FrameCall, 'world' | 'send'>) => void)[] = []

  const on = <User>(method: string, forVisitors: boolean) =>
    <Data = unknown>(path: string, answer: (call: Call<User>) => Answer<NoInfer<Data>>) => {
      calls.push({ method, path, forVisitors, answer: answer as Route['answer'] })
    }

  return {
    calls,
    frames,
    everySecondHandlers,
    get: on<Person>('GET', false),
    post: on<Person>('POST', false),
    put: on<Person>('PUT', false),
    delete: on<Person>('DELETE', false),
    /** Routes that are open to visitors. `user` may be undefined. */
    open: {
      get: on<Person | undefined>('GET', true),
      post: on<Person | undefined>('POST', true),
    },
    /** Handles a frame that the app sends over the socket. */
    frame(type: string, answer: (call: FrameCall) => unknown) {
      frames[type] = answer
    },
    /** Simulates changes over time, such as prices, orders and other users. Runs every second under `npm start`, never in tests. */
    everySecond(handler: typeof everySecondHandlers[number]) {
      everySecondHandlers.push(handler)
    },
  }
}

export class Refusal extends Error {
  constructor(message: string, readonly status: number, readonly data: unknown) {
    super(message)
  }
}

/** Ends the request with an error message for the user. */
export function refuse(message: string, status = 400, data: unknown = null): never {
  throw new Refusal(message, status, data)
}

export class Reply<Data = unknown> {
  constructor(readonly message: string, readonly data: Data) {}
}

/** A response with a message for the user. */
export function reply(message: string): Reply<null>
export function reply<Data>(message: string, data: Data): Reply<Data>
export function reply(message: string, data: unknown = null) {
  return new Reply(message, data)
}

interface Paging { page?: unknown, limit?: unknown }

/** Returns one page of a list. `show` converts its rows. */
export function paged<Row>(rows: Row[], paging: Paging): { list: Row[], count: number }
export function paged<Row, Shown>(rows: Row[], paging: Paging, show: (row: Row) => Shown): { list: Shown[], count: number }
export function paged(rows: unknown[], { page, limit }: Paging, show = (row: unknown) => row) {
  const size = Math.max(1, Number(limit) || 20)
  const start = (Math.max(1, Number(page) || 1) - 1) * size
  return { list: rows.slice(start, start + size).map(row => show(row)), count: rows.length }
}

/** Returns one page in the format of the market endpoints. */
export function marketPage<Row>(rows: Row[], { page, limit }: Paging) {
  return { list: paged(rows, { page, limit }).list, page: Number(page) || 1, limit: Number(limit) || 20, total: rows.length }
}
