import { ref, shallowReactive } from 'vue'
import { personal } from './personalStore'

/**
 * What the phone remembers of things that may happen only once: of each topic the last attempt, until its end is known.
 * It outlives the page and the app; `running` is what goes on just now.
 */
export function keepAttempts<Attempt extends object>(key: string) {
  const kept = personal(key)
  const changes = ref(0)

  function all() {
    void changes.value // whoever shows it follows
    return kept.getRecord<Record<string, Attempt>>() ?? {}
  }

  function remember(topic: string, attempt?: Attempt) {
    const { [topic]: _former, ...others } = all()
    const now = attempt ? { ...others, [topic]: attempt } : others
    if (Object.keys(now).length) kept.set(now)
    else kept.remove()
    changes.value += 1
  }

  return { all, remember, running: shallowReactive(new Set<string>()) }
}
