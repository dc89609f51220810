import { onScopeDispose, shallowReactive } from 'vue'

/** What a form does when another one with the same draft is sent. */
interface OpenForm<Fields, Result> {
  /** The draft's key. It can change while the form is loading. */
  getKey: () => string
  /** Runs when another form was submitted. `input`: its fields. */
  onSubmittedElsewhere: (input: Fields) => void
  /** Runs when the server has accepted the input. `isSender`: this form was submitted, not another one. */
  onAccepted: (result: Result, sentInput: Fields, isSender: boolean) => void
}

/** The fields by the draft's key. Kept in memory only, because they can contain secrets. */
const inputsBeingSent = shallowReactive(new Map<string, unknown>())
const openForms = new Set<unknown>()

/**
 * Connects all forms with the same draft. The user can leave a form while it is being sent, and open it again: both are
 * busy until the reply, and then both are done.
 */
export function useSending<Fields extends object, Result>(form: OpenForm<Fields, Result>) {
  const forms = openForms as Set<OpenForm<Fields, Result>>
  forms.add(form)
  onScopeDispose(() => forms.delete(form))

  /** The key when this form was submitted. Undefined while it isn't being sent. */
  let submittedKey: string | undefined

  const getKey = () => submittedKey ?? form.getKey()
  const getOthers = () => [...forms].filter(other => other !== form && other.getKey() === getKey())
  /** Undefined while nothing is being sent, here or on another page. */
  const getInputBeingSent = () => inputsBeingSent.get(getKey()) as Fields | undefined

  return {
    getInputBeingSent,
    /** Runs the task that sends the input. */
    async run<Value>(input: Fields, work: () => Promise<Value>) {
      const key = (submittedKey = form.getKey())
      inputsBeingSent.set(key, input)
      for (const other of getOthers()) other.onSubmittedElsewhere(input)
      return work().finally(() => {
        submittedKey = undefined
        inputsBeingSent.delete(key)
      })
    },
    /** Call it before the request if the fields have changed since the user has submitted them. */
    updateInputBeingSent(input: Fields) {
      // Not after the form was left: its stored draft lacks others' changes, and the older values would stay as new input.
      if (forms.has(form)) inputsBeingSent.set(getKey(), input)
    },
    /** Call it when the server has accepted the input. */
    finish(result: Result) {
      const input = getInputBeingSent()!
      for (const one of [form, ...getOthers()]) one.onAccepted(result, input, one === form)
    },
  }
}
