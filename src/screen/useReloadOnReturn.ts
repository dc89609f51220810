import { onScopeDispose, watch } from 'vue'
import { onNetworkChange } from '@/platform/network'
import { usePage } from '@/platform/pages'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import type { Problem } from './problem'

/** Asks again for what is missing as soon as calls get through, if somebody looks. For a load that is no `useLoad`. */
export function useRetry(isMissing: () => unknown, load: () => unknown) {
  const { visible } = usePage()
  onScopeDispose(onNetworkChange((online) => { if (online && visible.value && isMissing()) load() }))
}

/**
 * Loads again by itself where a person would only tap "reload": after signing in, and when the line is back; on a covered
 * page as soon as somebody comes back to it. Then `goOn` can take up what has failed, where that is less than all.
 */
export function useReloadOnReturn(load: () => unknown, problem: () => Problem | undefined, goOn = load) {
  let login = getAuthSessionSnapshot()
  const { visible } = usePage()
  /** What the server has refused it would refuse again. */
  const mayGoWell = () => ['offline', 'error'].includes(problem()?.kind ?? '')
  useRetry(mayGoWell, goOn)
  watch(visible, (seen) => {
    if (!seen) return
    const now = getAuthSessionSnapshot()
    if (!isSameAuthSession(login, now)) load()
    else if (mayGoWell()) goOn()
    login = now
  }, { flush: 'post' }) // what the page refreshes by itself then is on its way
}
