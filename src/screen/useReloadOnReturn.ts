import { onScopeDispose, watch } from 'vue'
import { onNetworkChange } from '@/platform/network'
import { usePage } from '@/platform/pages'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import type { Problem } from './problem'

/**
 * Loads again by itself where a person would only tap "reload": after signing in, and when the network is back. Then
 * `goOn` can take up what has failed, where that is less than all.
 */
export function useReloadOnReturn(load: () => unknown, problem: () => Problem | undefined, goOn = load) {
  let login = getAuthSessionSnapshot()
  const { visible } = usePage()
  watch(visible, (seen) => {
    const now = getAuthSessionSnapshot()
    if (!seen || isSameAuthSession(login, now)) return
    login = now
    load()
  })
  onScopeDispose(onNetworkChange((online) => { if (online && problem()?.kind === 'offline') goOn() }))
}
