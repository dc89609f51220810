import type { Id } from '@/api/parameters'
import { getServerTime } from '@/platform/serverTime'
import { createAttemptLog, RETRY_WINDOW } from '@/session/createAttemptLog'
import type { ProviderReport } from './openProvider'

/**
 * What the phone knows about a payment that it has started. A payment is removed once its result is final. Until then,
 * its state changes like this:
 *
 *   from the balance     processing → opened
 *   through a provider   opened → processing or unpaid
 *   money arrives later  any of these → paid, if the same item can be bought again
 *
 * `pay.test.ts` has a table of what each state means for the next payment.
 */
export type PaymentState =
  /**
   * The money may be on its way: the request that charges the balance may still be running, also after the app was closed,
   * or the provider reported success or couldn't tell. For `PENDING_TTL`, a new payment isn't possible. Later ones ask first.
   */
  | 'processing'
  /** The user may have paid, and no result has come. They can pay again, for `OPENED_TTL` after a question. */
  | 'opened'
  /**
   * The provider reported that the user cancelled, or that the payment failed. The user can pay again at once. The server
   * is asked first, because money can still arrive.
   */
  | 'unpaid'
  /** The money has arrived, and the user was told. For `PENDING_TTL`, a new payment asks first. */
  | 'paid'

/** The state after a provider's report, while the server knows of no payment. */
export const stateAfterReport: Record<ProviderReport['outcome'], PaymentState> = {
  paid: 'processing',
  unclear: 'processing',
  cancelled: 'unpaid',
  failed: 'unpaid',
}

/** Stored on the phone, so fields and states can't be renamed. */
export interface PaymentAttempt<Item> {
  /** The item that is paid for. */
  what: Item
  /** Time of the last report, in milliseconds. The server's clock counts, because the phone's may be corrected meanwhile. */
  at: number
  /** The order's id at the server, for payments through a provider. Empty if the server has sent none. */
  order?: Id
  state: PaymentState
}

/** How earlier versions of the app have stored the state. Payments expire a day later, so this only matters right after an update. */
interface LegacyState {
  state?: PaymentState | 'charging'
  isSilent?: boolean
  isOver?: boolean
  isTold?: boolean
}

/** Milliseconds during which money usually arrives although the server reports none yet. */
export const PENDING_TTL = 3 * 60_000
/** Milliseconds. Most people who return from a provider without a result haven't paid, so they aren't asked for longer. */
const OPENED_TTL = 30 * 60_000
/** Milliseconds after which a payment isn't checked any more. */
const ATTEMPT_TTL = 86_400_000

/** Milliseconds during which a payment matters for the next one. */
const ttls: Record<PaymentState, number> = { processing: ATTEMPT_TTL, opened: OPENED_TTL, unpaid: PENDING_TTL, paid: PENDING_TTL }

export const getAge = ({ at }: { at: number }) => getServerTime() - at

/** Whether money is expected, so that a new payment has to wait. */
export const isAwaited = (attempt?: PaymentAttempt<unknown>) => attempt?.state === 'processing' && getAge(attempt) < PENDING_TTL

/** Whether the next payment has to take this one into account, although the server reports no money. */
export const isRecent = (attempt: PaymentAttempt<unknown>) => getAge(attempt) < (isFromBalance(attempt) ? RETRY_WINDOW : ttls[attempt.state])

/** The balance is charged by one request, which can't run for hours. */
export const isFromBalance = ({ order }: PaymentAttempt<unknown>) => order === undefined

function readLegacyState({ isSilent, isOver, isTold }: LegacyState): PaymentState {
  if (isTold) return 'paid'
  if (isOver) return 'unpaid'
  if (isSilent) return 'opened'
  return 'processing'
}

/** Stores the latest payment of each scope. See `createAttemptLog`. */
export function createPaymentLog<Item>(key: string) {
  const { loadAttempts: loadStored, saveAttempt, removeAttempt, runningScopes } = createAttemptLog<PaymentAttempt<Item>>(`payment_${key}`)

  /** `undefined` if there is none, or if it has expired. */
  function findAttempt(scopeKey: string): PaymentAttempt<Item> | undefined {
    const stored: Omit<PaymentAttempt<Item>, 'state'> & LegacyState | undefined = loadStored()[scopeKey]
    if (!stored) return
    const { what, at, order } = stored
    const state = stored.state === undefined || stored.state === 'charging' ? readLegacyState(stored) : stored.state
    return getAge(stored) > (state === 'paid' ? PENDING_TTL : ATTEMPT_TTL) ? undefined : { what, at, order, state }
  }

  return { findAttempt, getScopeKeys: () => Object.keys(loadStored()), saveAttempt, removeAttempt, runningScopes }
}
