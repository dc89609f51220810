import type { Person, World } from './world'

/** Untrusted fields of a request. Handlers validate those that they need. Tests use the type for replies, too. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type JsonObject = Record<string, any>

export const toTrimmedText = (value: unknown) => String(value ?? '').trim()

export interface Frame {
  type: string
  data?: unknown
}

interface HandlerContext<User> {
  world: World
  /** The signed-in user. */
  user: User
  /** Sends a frame to all connected devices of a user. */
  send: (uid: number, frame: Frame) => void
  /** Prints to the terminal. */
  log: (text: string) => void
}

export interface Call<User = Person> extends HandlerContext<User> {
  /** Parameters of the path: `service/user_info/:uid` gives `params.uid`. */
  params: Record<string, string>
  query: Record<string, string>
  /** Parsed JSON or form data. Uploaded files are `File` objects. */
  body: JsonObject
  token: string
  /** Origin of the request, such as http://localhost:5173. */
  origin: string
}

/** The part of a call that most functions need. */
export type UserContext = Pick<Call, 'world' | 'user'>
/** For public routes: visitors have no `user`. */
export type ViewerContext = Pick<Call<Person | undefined>, 'world' | 'user'>

export interface FrameCall extends HandlerContext<Person> {
  data: JsonObject
  /** The device's connection. A user may have several. */
  connection: object
}

/**
 * Reply of a handler: its data, or a `reply` with a message for the user. Pass a type from `src/api`, so that the
 * compiler checks the reply against what the app reads: `routes.get<FeedbackRecord>('feedback/detail/:id', …)`.
 */
type HandlerResult<Data> = Data | Reply<Data> | Promise<Data | Reply<Data>>

export interface Endpoint {
  method: string
  path: string
  allowsVisitors: boolean
  handler: (call: Call) => unknown
}

/** Creates the routes and frame handlers of one family. */
export function createRoutes() {
  const endpoints: Endpoint[] = []
  const frameHandlers: Record<string, (call: FrameCall) => unknown> = {}
  const everySecondHandlers: ((context: Pick<FrameCall, 'world' | 'send'>) => void)[] = []

  const createMethod =
    <User>(method: string, allowsVisitors: boolean) =>
    <Data = unknown>(path: string, handler: (call: Call<User>) => HandlerResult<NoInfer<Data>>) => {
      endpoints.push({ method, path, allowsVisitors, handler: handler as Endpoint['handler'] })
    }

  return {
    endpoints,
    frameHandlers,
    everySecondHandlers,
    get: createMethod<Person>('GET', false),
    post: createMethod<Person>('POST', false),
    put: createMethod<Person>('PUT', false),
    delete: createMethod<Person>('DELETE', false),
    /** Routes that visitors may call, too. `user` may be undefined. */
    public: {
      get: createMethod<Person | undefined>('GET', true),
      post: createMethod<Person | undefined>('POST', true),
    },
    /** Handles a frame that the app sends over the socket. */
    frame(type: string, handler: (call: FrameCall) => unknown) {
      frameHandlers[type] = handler
    },
    /**
     * Simulates changes over time, such as prices, orders and other users. Runs every second under `npm start`, never
     * in tests.
     */
    everySecond(handler: (typeof everySecondHandlers)[number]) {
      everySecondHandlers.push(handler)
    },
  }
}

export class Refusal extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly data: unknown,
  ) {
    super(message)
  }
}

/** Ends the request with an error message for the user. */
export function refuse(message: string, status = 400, data: unknown = null): never {
  throw new Refusal(message, status, data)
}

export class Reply<Data = unknown> {
  constructor(
    readonly message: string,
    readonly data: Data,
  ) {}
}

/** A reply with a message for the user. */
export function reply(message: string): Reply<null>
export function reply<Data>(message: string, data: Data): Reply<Data>
export function reply(message: string, data: unknown = null) {
  return new Reply(message, data)
}

interface Paging {
  page?: unknown
  limit?: unknown
}

/** Returns one page of a list. `toRecord` converts its rows. */
export function paged<Row>(rows: Row[], paging: Paging): { list: Row[]; count: number }
export function paged<Row, Shown>(
  rows: Row[],
  paging: Paging,
  toRecord: (row: Row) => Shown,
): { list: Shown[]; count: number }
export function paged(rows: unknown[], { page, limit }: Paging, toRecord = (row: unknown) => row) {
  const size = Math.max(1, Number(limit) || 20)
  const start = (Math.max(1, Number(page) || 1) - 1) * size
  return { list: rows.slice(start, start + size).map(row => toRecord(row)), count: rows.length }
}

/**
 * Like `paged`, in the format of the market endpoints: with the page's number and size, and `total` instead of `count`.
 */
export function toMarketPage<Row>(rows: Row[], { page, limit }: Paging) {
  return {
    list: paged(rows, { page, limit }).list,
    page: Number(page) || 1,
    limit: Number(limit) || 20,
    total: rows.length,
  }
}
