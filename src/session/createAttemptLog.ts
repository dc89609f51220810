import { ref, shallowReactive } from 'vue'
import { formatTime } from '@/ui/formatTime'
import { userStorage } from './userStorage'

/** Milliseconds. So long, a lost request may still arrive, a retry reuses its id, and the user reads 刚才. */
export const RETRY_WINDOW = 5 * 60_000

/**
 * Asks whether to do something again. Names the earlier attempt, which can be days old and of another amount: 刚才已经转入¥20。还要再转入¥50吗？
 * `doubt` says that its outcome is unknown. `isChanged`: the two attempts differ, maybe in something that `confirmRepeat` doesn't mention.
 */
export function repeatQuestion<Input>(confirmRepeat: (input: Input) => string, former: { what: Input, at: number }, input: Input, { doubt, isChanged = false }: { doubt?: string, isChanged?: boolean } = {}) {
  const when = Date.now() - former.at < RETRY_WINDOW ? '刚才' : `${formatTime(former.at, Date.now())} `
  const earlierAttempt = doubt ? `${confirmRepeat(former.what)}，${doubt}` : `已经${confirmRepeat(former.what)}`
  const change = isChanged && confirmRepeat(former.what) === confirmRepeat(input) ? '按修改后的内容' : ''
  return `${when}${earlierAttempt}。还要${change}再${confirmRepeat(input)}吗？`
}

/**
 * Stores the last attempt of each topic until its outcome is known. Attempts survive a restart of the app.
 * `running` holds the topics in progress.
 */
export function createAttemptLog<Attempt extends object>(key: string) {
  const storedAttempts = userStorage(key)
  const changes = ref(0)

  function all() {
    void changes.value // makes callers reactive
    return storedAttempts.getRecord<Record<string, Attempt>>() ?? {}
  }

  function remember(topic: string, attempt?: Attempt) {
    const { [topic]: _former, ...others } = all()
    const now = attempt ? { ...others, [topic]: attempt } : others
    if (Object.keys(now).length) storedAttempts.set(now)
    else storedAttempts.remove()
    changes.value += 1
  }

  return { all, remember, running: shallowReactive(new Set<string>()) }
}
