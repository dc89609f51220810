import type { Fields } from './routes'

/** What stands between a call and its answer while a test interferes. */
type Rule = (answer: () => Promise<Response>) => Promise<Response | 'cut'>

/** What a test may do to the server. Whatever interferes lasts until the function that it answers is called. */
export function createControls() {
  const asked: { path: string, fields: Fields }[] = []
  const received: { type: string, data: Fields }[] = []
  const rules = new Map<string, Rule>()

  function interfere(path: string, rule: Rule) {
    rules.set(path, rule)
    return () => { if (rules.get(path) === rule) rules.delete(path) }
  }

  return {
    /** Every reply comes packed, as the company's server sends long ones. */
    packReplies: false,
    /** See `writeLoosely`. */
    looseReplies: Boolean(process.env.LOOSE_REPLIES),
    /** Calls and frames that nobody answers. A test that caused one fails. */
    unknownPaths: [] as string[],

    /** What was asked so far under this path, in order: bodies, or queries of GET. */
    calls: (path: string) => asked.filter(call => call.path === path).map(call => call.fields),
    /** The data of the frames of this type that came over sockets, in order. */
    frames: (type: string) => received.filter(frame => frame.type === type).map(frame => frame.data),

    /** Answers wait, each as it was when it was asked for, until the returned function lets them go. */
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

    /** With a text, a whole envelope, or a `Response` for what isn't even JSON. */
    refuse: (path: string, what: string | object) => interfere(path, async () => {
      if (what instanceof Response) return what.clone()
      return Response.json(typeof what === 'string' ? { status: 400, message: what, data: null } : what)
    }),

    /** The line breaks in the middle of the answer; before the server has done anything, or after. */
    drop: (path: string, moment: 'before' | 'after' = 'before') => interfere(path, async (answer) => {
      if (moment === 'after') await answer()
      return 'cut'
    }),

    /** For the server itself. */
    watch: {
      call: (path: string, fields: Fields) => { asked.push({ path, fields }) },
      frame: (type: string, data: Fields) => { received.push({ type, data }) },
      answer: (path: string, answer: () => Promise<Response>) => rules.get(path)?.(answer) ?? answer(),
    },
  }
}

export type Controls = ReturnType<typeof createControls>
