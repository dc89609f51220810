import type { Id } from '@/api/parameters'
import { createAttemptLog } from '@/session/createAttemptLog'
import type { ProviderReport } from './openProvider'

/**
 * What the phone knows about a payment that it has started. A payment is removed once its result is final. Until then,
 * its state changes like this:
 *
 *   from the balance     charging → processing
 *   through a provider   opened → processing or unpaid
 *   money arrives later  any of these → paid, if the same item can be bought again
 *
 * `pay.test.ts` has a table of what each state means for the next payment.
 */
export type PaymentState =
  /**
   * The request that charges the balance was sent. Its reply hasn't come, or was lost. The balance is charged at once or
   * not at all, so the server's next answer is final. A new payment waits for that answer.
   */
  | 'charging'
  /** The provider has opened, and hasn't reported a result. The user may have paid. They can pay again after a question. */
  | 'opened'
  /**
   * The provider reported success or couldn't tell, or the server didn't answer in time. The money may still arrive. For
   * `PENDING_TTL`, a new payment isn't possible.
   */
  | 'processing'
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

/** Whether the user waits for the result. Pages then offer no other payment, and tell the user if the order was refused. */
export const isAwaited = ({ state }: { state: PaymentState }) => state === 'charging' || state === 'processing'

/** Stored on the phone, so fields and states can't be renamed. */
export interface PaymentAttempt<Item> {
  /** The item that is paid for. */
  what: Item
  /** Time of the last change, in milliseconds. */
  at: number
  /** The order's id at the server, for payments through a provider. */
  order?: Id
  state: PaymentState
}

/** How earlier versions of the app have stored the state. Payments expire a day later, so this only matters right after an update. */
interface LegacyState {
  mayCome?: boolean
  isSilent?: boolean
  isOver?: boolean
  isTold?: boolean
}

/** Milliseconds during which money can still arrive although the server reports none. */
export const PENDING_TTL = 3 * 60_000
/** Milliseconds after which a payment isn't checked any more. */
const ATTEMPT_TTL = 86_400_000

export const getAge = ({ at }: { at: number }) => Date.now() - at

function readLegacyState({ mayCome, isSilent, isOver, isTold }: LegacyState): PaymentState {
  if (isTold) return 'paid'
  if (isOver) return 'unpaid'
  if (isSilent) return 'opened'
  return mayCome ? 'processing' : 'charging'
}

/** Stores the latest payment of each scope. See `createAttemptLog`. */
export function createPaymentLog<Item>(key: string) {
  const { loadAttempts: loadStored, saveAttempt, removeAttempt, runningScopes } = createAttemptLog<PaymentAttempt<Item>>(`payment_${key}`)

  /** `undefined` if there is none, or if it has expired. */
  function findAttempt(scopeKey: string): PaymentAttempt<Item> | undefined {
    const stored: PaymentAttempt<Item> & LegacyState | undefined = loadStored()[scopeKey]
    if (!stored) return
    const { what, at, order, state = readLegacyState(stored) } = stored
    return getAge(stored) > (state === 'paid' ? PENDING_TTL : ATTEMPT_TTL) ? undefined : { what, at, order, state }
  }

  return { findAttempt, getScopeKeys: () => Object.keys(loadStored()), saveAttempt, removeAttempt, runningScopes }
}
