import type { Fields } from './routes'

/** Replaces or delays the response to a request. */
type Rule = (answer: () => Promise<Response>) => Promise<Response | 'cut'>

/** Lets tests inspect requests and interfere with responses. Each interference lasts until the returned function is called. */
export function createControls() {
  const requests: { path: string, fields: Fields }[] = []
  const received: { type: string, data: Fields }[] = []
  const rules = new Map<string, Rule>()

  function interfere(path: string, rule: Rule) {
    rules.set(path, rule)
    return () => { if (rules.get(path) === rule) rules.delete(path) }
  }

  return {
    /** Packs all responses, like the real server does with long ones. */
    packReplies: false,
    /** Writes all responses as other servers do. See `writeLoosely`. */
    looseReplies: Boolean(process.env.LOOSE_REPLIES),
    /** Unknown routes and frames that the app used. Tests fail if there are any. */
    unknownPaths: [] as string[],

    /** Requests to a path so far, in order: bodies, or queries of GET requests. */
    calls: (path: string) => requests.filter(call => call.path === path).map(call => call.fields),
    /** Received frames of a type, in order. */
    frames: (type: string) => received.filter(frame => frame.type === type).map(frame => frame.data),

    /** Delays responses until the returned function is called. Their content is from the time of the request. */
    hold(path: string) {
      let open = () => {}
      const opened = new Promise<void>((resolve) => { open = resolve })
      const end = interfere(path, async (answer) => {
        const held = await answer()
        await opened
        return held
      })
      return () => {
        end()
        open()
      }
    },

    /** Responds with an error message, a whole body, or a `Response`, such as one without JSON. */
    refuse: (path: string, what: string | object) => interfere(path, async () => {
      if (what instanceof Response) return what.clone()
      return Response.json(typeof what === 'string' ? { status: 400, message: what, data: null } : what)
    }),

    /** Breaks the connection during the response, `before` or `after` the server has handled the request. */
    drop: (path: string, moment: 'before' | 'after' = 'before') => interfere(path, async (answer) => {
      if (moment === 'after') await answer()
      return 'cut'
    }),

    /** Used by the server. */
    watch: {
      call: (path: string, fields: Fields) => { requests.push({ path, fields }) },
      frame: (type: string, data: Fields) => { received.push({ type, data }) },
      answer: (path: string, answer: () => Promise<Response>) => rules.get(path)?.(answer) ?? answer(),
    },
  }
}

export type Controls = ReturnType<typeof createControls>
