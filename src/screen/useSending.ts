import { onScopeDispose, shallowReactive } from 'vue'

/** What the other forms with the same draft do. */
interface OpenForm<Fields, Result> {
  /** The draft's key. It can change while the form is loading. */
  getKey: () => string
  /** Runs when one of them is submitted. `input`: its fields. */
  onSubmit: (input: Fields) => void
  /** Runs in all of them, and in the one that was submitted, once the server has accepted the input. */
  onSent: (result: Result, input: Fields, isSender: boolean) => void
}

/** The input that is being sent, by the draft's key. Kept in memory only, because it can contain secrets. */
const sentInputs = shallowReactive(new Map<string, unknown>())
const openForms = new Set<unknown>()

/**
 * Connects all forms with the same draft. The user can leave a form while it is being sent, and open it again: both are busy until the
 * reply, and then both are done.
 */
export function useSending<Fields extends object, Result>(form: OpenForm<Fields, Result>) {
  const forms = openForms as Set<OpenForm<Fields, Result>>
  forms.add(form)
  onScopeDispose(() => forms.delete(form))
  /** The key of the input that this form is sending. */
  let sentKey: string | undefined
  const getKey = () => sentKey ?? form.getKey()
  const getOthers = () => [...forms].filter(other => other !== form && other.getKey() === getKey())

  return {
    /** Undefined while nothing is being sent, here or on another page. */
    getInput: () => sentInputs.get(getKey()) as Fields | undefined,
    /** Runs the task that sends the input. */
    async run<Value>(input: Fields, work: () => Promise<Value>) {
      const key = sentKey = form.getKey()
      sentInputs.set(key, input)
      for (const other of getOthers()) other.onSubmit(input)
      return work().finally(() => {
        sentKey = undefined
        sentInputs.delete(key)
      })
    },
    /** Call it before the request if the fields have changed since the user has submitted them. */
    updateInput(input: Fields) {
      if (forms.has(form)) sentInputs.set(getKey(), input) // a form that was left only has others' changes since
    },
    finish(result: Result) {
      const input = sentInputs.get(getKey()) as Fields
      for (const one of [form, ...getOthers()]) one.onSent(result, input, one === form)
    },
  }
}
