import type { Person, World } from './world'

/** What was sent with a call. A handler reads the fields that it needs, and trusts none. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Fields = Record<string, any>

/** What somebody has written into one of them. */
export const textOf = (value: unknown) => String(value ?? '').trim()

export interface Frame {
  type: string
  data?: unknown
}

interface Scene<User> {
  world: World
  /** Who is signed in. */
  user: User
  /** To everything that this person has open right now. */
  send: (uid: number, frame: Frame) => void
  /** For the developer's terminal; the app never sees it. */
  log: (text: string) => void
}

export interface Call<User = Person> extends Scene<User> {
  /** Names in the path: `service/user_info/:uid` gives `params.uid`. */
  params: Record<string, string>
  query: Record<string, string>
  /** JSON or a form; an uploaded file is a `File` under its field's name. */
  body: Fields
  token: string
  /** Where the app reaches the server, such as http://localhost:5173. */
  origin: string
}

/** What most rules need of a call. */
export type Asking = Pick<Call, 'world' | 'user'>
/** The same where visitors may look, too. */
export type Viewer = Pick<Call<Person | undefined>, 'world' | 'user'>

export interface FrameCall extends Scene<Person> {
  data: Fields
  /** The phone that has sent it: somebody may have several. */
  line: object
}

/**
 * What a call answers: its data, or a `reply` whose message the app shows. A type from `src/api` makes the compiler
 * hold the answer against what the app reads: `routes.get<FeedbackRecord>('feedback/detail/:id', …)`.
 */
type Answer<Data> = Data | Reply<Data> | Promise<Data | Reply<Data>>

export interface Route {
  method: string
  path: string
  forVisitors: boolean
  answer: (call: Call) => unknown
}

/** The calls and frames of one family. */
export function createRoutes() {
  const calls: Route[] = []
  const frames: Record<string, (call: FrameCall) => unknown> = {}
  const lives: ((scene: Pick<FrameCall, 'world' | 'send'>) => void)[] = []

  const on = <User>(method: string, forVisitors: boolean) =>
    <Data = unknown>(path: string, answer: (call: Call<User>) => Answer<NoInfer<Data>>) => {
      calls.push({ method, path, forVisitors, answer: answer as Route['answer'] })
    }

  return {
    calls,
    frames,
    lives,
    get: on<Person>('GET', false),
    post: on<Person>('POST', false),
    put: on<Person>('PUT', false),
    delete: on<Person>('DELETE', false),
    /** For visitors too; `user` may be missing. */
    open: {
      get: on<Person | undefined>('GET', true),
      post: on<Person | undefined>('POST', true),
    },
    /** A frame that the app sends over its socket. */
    frame(type: string, answer: (call: FrameCall) => unknown) {
      frames[type] = answer
    },
    /** What goes on by itself: prices, orders, other people. Runs every second under `npm start`, and never in a test. */
    everySecond(live: typeof lives[number]) {
      lives.push(live)
    },
  }
}

export class Refusal extends Error {
  constructor(message: string, readonly status: number, readonly data: unknown) {
    super(message)
  }
}

/** Ends the call; the person reads the text. */
export function refuse(message: string, status = 400, data: unknown = null): never {
  throw new Refusal(message, status, data)
}

export class Reply<Data = unknown> {
  constructor(readonly message: string, readonly data: Data) {}
}

/** For answers whose message the app shows. */
export function reply(message: string): Reply<null>
export function reply<Data>(message: string, data: Data): Reply<Data>
export function reply(message: string, data: unknown = null) {
  return new Reply(message, data)
}

interface Paging { page?: unknown, limit?: unknown }

/** One page of a list, as the app asks for it with `page` and `limit`; `show` makes what the app reads of a row. */
export function paged<Row>(rows: Row[], paging: Paging): { list: Row[], count: number }
export function paged<Row, Shown>(rows: Row[], paging: Paging, show: (row: Row) => Shown): { list: Shown[], count: number }
export function paged(rows: unknown[], { page, limit }: Paging, show = (row: unknown) => row) {
  const size = Math.max(1, Number(limit) || 20)
  const start = (Math.max(1, Number(page) || 1) - 1) * size
  return { list: rows.slice(start, start + size).map(row => show(row)), count: rows.length }
}

/** The same as the market's calls tell it. */
export function marketPage<Row>(rows: Row[], { page, limit }: Paging) {
  return { list: paged(rows, { page, limit }).list, page: Number(page) || 1, limit: Number(limit) || 20, total: rows.length }
}
