import type { JsonObject } from './routes'

/** Replaces or delays the reply to a request. */
type Rule = (getReply: () => Promise<Response>) => Promise<Response | 'disconnect'>

/** Milliseconds. Within this time, the same request counts as another attempt. */
const RETRY_TIME = 3000

/**
 * Lets tests inspect requests and interfere with replies. Each interference lasts until the returned function is
 * called.
 */
export function createControls() {
  const requests: { path: string; fields: JsonObject }[] = []
  const frames: { type: string; data: JsonObject }[] = []
  const rules = new Map<string, Rule>()
  /** By URL of a `GET`: when it was last requested, in milliseconds. */
  const lastAttempts = new Map<string, number>()

  function addRule(path: string, rule: Rule) {
    rules.set(path, rule)
    return () => {
      if (rules.get(path) === rule) rules.delete(path)
    }
  }

  return {
    /** Compresses all replies, like the real server does with long ones. */
    packReplies: false,
    /** Sends all replies in formats that other servers use, such as "1" for 1. */
    varyReplyFormats: Boolean(process.env.LOOSE_REPLIES),
    /** Breaks the connection at the first attempt of each `GET`. */
    resetFirstAttempts: Boolean(process.env.BAD_LINE),
    /** Unknown routes and frames that the app used. Tests fail if there are any. */
    unknownPaths: [] as string[],

    /** Requests to a path so far, in order: bodies, or queries of GET requests. */
    calls: (path: string) => requests.filter(call => call.path === path).map(call => call.fields),
    /** Received frames of a type, in order. */
    frames: (type: string) => frames.filter(frame => frame.type === type).map(frame => frame.data),

    /** Delays replies until the returned function is called, `before` or `after` the server handles the request. */
    hold(path: string, moment: 'before' | 'after' = 'after') {
      let release = () => {}
      const released = new Promise<void>(resolve => {
        release = resolve
      })
      const removeRule = addRule(path, async getReply => {
        if (moment === 'before') await released
        const reply = await getReply()
        await released
        return reply
      })
      return () => {
        removeRule()
        release()
      }
    },

    /** Replies with an error message, a whole body, or a `Response`, such as one without JSON. */
    refuse: (path: string, reply: string | object) =>
      addRule(path, async () => {
        if (reply instanceof Response) return reply.clone()
        return Response.json(typeof reply === 'string' ? { status: 400, message: reply, data: null } : reply)
      }),

    /** Breaks the connection during the reply, `before` or `after` the server has handled the request. */
    drop: (path: string, moment: 'before' | 'after' = 'before') =>
      addRule(path, async getReply => {
        if (moment === 'after') await getReply()
        return 'disconnect'
      }),

    /** Used by the server. */
    hooks: {
      onRequest: (path: string, fields: JsonObject) => {
        requests.push({ path, fields })
      },
      /**
       * Whether the app will send this request again if it gets no reply. A `GET` that changes data is sent only once,
       * like a `POST`.
       */
      isFirstAttempt({ method, url, headers }: Request) {
        const isFromApp = headers.has('Form-type') // tests also send requests of their own
        if (!isFromApp || method !== 'GET' || /\/(save|create|del|del_service)\b/.test(url)) return false
        const lastAttempt = lastAttempts.get(url) ?? 0
        lastAttempts.set(url, Date.now())
        return Date.now() - lastAttempt > RETRY_TIME
      },
      onFrame: (type: string, data: JsonObject) => {
        frames.push({ type, data })
      },
      applyRule: (path: string, getReply: () => Promise<Response>) => rules.get(path)?.(getReply) ?? getReply(),
    },
  }
}

export type Controls = ReturnType<typeof createControls>
