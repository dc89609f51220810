import { isSecondTap } from '@/platform/pages'
import { captureUser, delay } from '@/platform/userSwitch'
import { isLoginFailure, isRefusal, NO_EFFECT_ERROR } from '@/session/errors'
import { withTimeout } from '@/session/lostReply'
import { invalidateIfLeft } from './invalidatePage'
import { explainFailure } from './problem'
import { requireLogin } from './requireLogin'
import { showError } from './showError'

interface Toggle {
  apply: () => unknown
  rollback: () => unknown
  /** Sends the new state, not a toggle, because it may arrive twice. */
  send: () => Promise<unknown>
}

interface PendingToggle extends Toggle {
  isSameUser: () => boolean
  /** Runs when the user has seen the outcome. */
  onSettled: () => void
}

/** By key: the toggle of the last tap, while a request is running. */
const pendingToggles = new Map<string, PendingToggle>()

/**
 * Shows the new states again whose requests are still running. `useLoad` and `usePagedList` do it after each reply,
 * which may not have them yet.
 */
export function applyPendingToggles() {
  for (const { isSameUser, apply } of pendingToggles.values()) if (isSameUser()) apply()
}

/** Milliseconds: the timeout of each attempt, and the delays before them. */
const TRY_TIMEOUT = 5000
const RETRY_DELAYS = [0, 1000, 2000]

/**
 * Repeats a request without a reply, as long as its result is wanted. The request must do no harm when it arrives
 * twice.
 */
export async function sendWithRetry(send: Toggle['send'], isWanted = () => true) {
  let lastError: unknown
  for (const pause of RETRY_DELAYS) {
    if (pause) await delay(pause)
    try {
      return await withTimeout(send(), TRY_TIMEOUT)
    } catch (error) {
      if (lastError && isRefusal(error)) return // probably because an earlier attempt has succeeded without a reply
      // `NO_EFFECT_ERROR`: the phone is offline, or `send` has already looked up the outcome.
      const isFinal = isRefusal(error) || isLoginFailure(error) || error === NO_EFFECT_ERROR
      if (isFinal || !isWanted()) throw error
      lastError = error
    }
  }
  throw new Error(await explainFailure(lastError))
}

/**
 * Shows the new state immediately, then sends it. The last tap wins, and a double tap is one tap. A failure restores
 * the server's state and says why.
 */
export const optimisticToggle = (key: string, toggle: Toggle) =>
  requireLogin(() => invalidateIfLeft(() => runToggle(key, toggle)))

/** Resolves when the user has seen the outcome, which may be that of a later tap. */
const runToggle = (key: string, toggle: Toggle) =>
  new Promise<void>(resolve => {
    if (isSecondTap()) return resolve()
    toggle.apply()
    const previousToggle = pendingToggles.get(key)
    const isSameUser = captureUser()
    const onSettled = () => {
      previousToggle?.onSettled()
      resolve()
    }
    pendingToggles.set(key, { ...toggle, isSameUser, onSettled })
    const isAlreadySending = previousToggle?.isSameUser() // then `sendPending` goes on with this toggle
    if (isAlreadySending) return
    void sendPending(key, toggle.rollback).finally(() => {
      if (isSameUser()) pendingToggles.delete(key) // otherwise the entry may be the next user's
    })
  })

/**
 * Sends the newest toggle of this key until no newer one has been added. `showServerState` restores the last state that
 * the server has confirmed.
 */
async function sendPending(key: string, showServerState: Toggle['apply']) {
  const { isSameUser } = pendingToggles.get(key)!
  let toggle: PendingToggle
  const isNewest = () => pendingToggles.get(key) === toggle
  do {
    toggle = pendingToggles.get(key)!
    let isConfirmed = false
    /** All attempts to send this toggle. */
    const calls: Promise<unknown>[] = []
    const send = () => {
      const call = toggle.send()
      calls.push(call)
      return call
    }
    try {
      await sendWithRetry(send, isNewest)
      isConfirmed = true
      if (isSameUser() && isNewest()) toggle.apply() // again, for pages that were loaded before the request arrived
      showServerState = toggle.apply
    } catch (error) {
      if (isSameUser() && isNewest()) {
        showServerState()
        await showError(error)
      }
    }
    if (isNewest()) toggle.onSettled()

    // An attempt without a reply may still arrive. The next toggle waits for it, so as not to be undone.
    const outcomes = await Promise.allSettled(calls)
    const hasSucceededLate = !isConfirmed && outcomes.some(({ status }) => status === 'fulfilled')
    if (hasSucceededLate) {
      showServerState = toggle.apply
      if (isNewest()) showServerState()
    }
  } while (isSameUser() && !isNewest())
}

interface Like {
  liked: boolean
  likes: number
}

/** Reloads no page, because no list depends on likes. */
export const toggleLike = (
  key: string,
  { liked, likes }: Like,
  { show, send }: { show: (like: Like) => unknown; send: (liked: boolean) => Promise<unknown> },
) =>
  requireLogin(() =>
    runToggle(key, {
      apply: () => show({ liked: !liked, likes: Math.max(0, likes + (liked ? -1 : 1)) }),
      rollback: () => show({ liked, likes }),
      send: () => send(!liked),
    }),
  )
