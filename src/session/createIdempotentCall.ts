import { showModal } from '@/platform/feedback'
import { isOnline } from '@/platform/network'
import { topPage } from '@/platform/pages'
import type { Page } from '@/platform/pages'
import { getServerTime } from '@/platform/serverTime'
import { abortOnUserSwitch, delay } from '@/platform/userSwitch'
import { createUuid } from '@/platform/uuid'
import { buildRepeatQuestion, createAttemptLog, RETRY_WINDOW } from './createAttemptLog'
import { AlreadyDoneError, declined, isLoginFailure, isOutcomeUnknown, isRefusal, isUnanswered, NO_EFFECT_ERROR, createUnknownOutcomeError, STILL_RUNNING_TEXT, UNKNOWN_OUTCOME_TEXT } from './errors'
import { pollResult, raceWithLateReply, resolveLostReply, waitForReply } from './withReadBack'
import { withoutSecrets } from './withoutSecrets'

/** Milliseconds. The longest wait for `existingIds` before a request is sent. */
const EXISTING_IDS_TIMEOUT = 2000
/** Milliseconds. Until the previous attempt's outcome is known, the user can't go on. On a slow line, a lookup with several requests needs this long. */
const PREVIOUS_ATTEMPT_TIMEOUT = 20_000

/** Whether the record with this id wasn't among the `existingIds`. In `find`, throws if the server sent no usable id: check the record's content first. */
export type IsNew = (id: RecordId) => boolean

type RecordId = string | number | null | undefined

/** Whether an id tells records apart. Servers write 0 or `null` if there is none, and JSON rounds numbers that are too large. */
const isUsableId = (id: RecordId) => typeof id === 'number' ? id !== 0 && Number.isSafeInteger(id) : Boolean(id)

/** The input as the phone stores it, without secrets. */
type StoredInput<Input, Secret extends PropertyKey> = [Secret] extends [never] ? Input : Omit<Input, Secret>

/**
 * `find` looks for the result after a lost reply. Returns what `send` would have returned, or nothing if there certainly is no result
 * so far. Throws if the outcome is unknown. Mustn't change anything. `find` is missing if no endpoint shows the result.
 */
type Lookup<Input, Result> = {
  /** Reads the ids of the records that `find` searches. Runs before sending, so that `find` can tell new records from old ones. */
  existingIds: (input: Input) => Promise<RecordId[]>
  find: (input: Input, isNew: IsNew) => Promise<Result | undefined>
} | {
  existingIds?: undefined
  find?: (input: Input) => Promise<Result | undefined>
}

interface CallOptions<Input, Result, Secret extends keyof Input & string> {
  /** Fields that are never stored on the phone: card numbers, passwords, codes. The form takes the list from here. */
  secret?: Secret[]
  /** `idempotencyKey` is for calls that the server executes only once for each key. A retry has the same one. */
  send: (input: Input, idempotencyKey: string) => Promise<Result>
  /**
   * While a request is running, others with the same scope fail. By default, all requests of this call have the same scope. With
   * `JSON.stringify`, only identical ones do.
   */
  scope?: (input: Input) => string | number
  /** `fetchExistingIds` reads ids ahead, for the next request with the same `idsScope`. Default: the `scope`. */
  idsScope?: (input: Input) => string | number
  /** The part of the input that matters to the user. Two requests with the same part are the same. */
  fingerprint?: (input: Input) => unknown
  /** Where the user can check the outcome: 提现记录. */
  resultPage?: string
  /** Names a request, with its verb: 评论“几台”. Users read it if the previous request may still be running, and they are asked whether to send this one, too. */
  action?: (input: StoredInput<Input, Secret>) => string
  /** Like `action`, for requests that users may want twice, such as 转入¥20: they are also asked if the previous one has succeeded. */
  repeatableAction?: (input: StoredInput<Input, Secret>) => string
  /**
   * The same request does no harm if it arrives twice: a deletion, or one whose `idempotencyKey` the server knows. Users can then try again without
   * a question, although the previous request may still be running.
   */
  mayArriveTwice?: boolean | ((input: Input) => boolean)
  /** Whether any reply means that the request has succeeded. Otherwise the user isn't told about one that comes after the outcome was unknown. */
  isDoneByReply?: boolean
  /**
   * Why the request can't be done twice, whatever its content. A function returns nothing if it can. Used if the previous request
   * has succeeded: if its content was different, `run` fails with an `AlreadyDoneError`.
   */
  conflictText?: string | ((input: Input) => Promise<string | undefined>)
  /**
   * Whether this request continues the previous one, such as from the same open sheet. It matters if that has succeeded. `true`: `run` resolves
   * with its result, without a question, although the input may differ. `false`: its result is never used, so `run` fails with `declined` if the
   * user doesn't want another one. `undefined`: as without this option.
   */
  continuesPrevious?: (input: Input, previous: StoredInput<Input, Secret>) => boolean | undefined
}

const isRecent = ({ at }: { at: number }) => getServerTime() - at < RETRY_WINDOW

/** All fields are optional, also those of nested records. */
type PartialInput<Input> = { [Name in keyof Input]?: Partial<Input[Name]> }

/** As it is stored on the phone, so its names can't change. */
interface Attempt<Input> {
  /** The input, without secrets. */
  what: Input
  id: string
  /** When it was last sent, in milliseconds since 1970, by the server's clock. */
  at: number
  /**
   * The request has failed, and a lookup has found no result. Missing if the outcome is unknown: after a timeout, or if the app was closed meanwhile, the
   * server may still be processing it.
   */
  isOver?: boolean
  /** The ids of existing records before sending. Missing if they couldn't be read. */
  known?: string[]
}

/**
 * Does something exactly once, although the reply can get lost:
 *
 *   const withdrawal = createIdempotentCall('withdrawal', { send: withdraw, existingIds: …, find: …, resultPage: '提现记录' })
 *   const submit = useTask(() => withdrawal.run(fields), '提现失败', { isRunningElsewhere: withdrawal.isRunning })
 *
 * No request is repeated automatically. `run` resolves when it has succeeded. Otherwise it fails:
 * - with the server's error, or without a text if there was no reply, so that the screen shows its own,
 * - with a text for the user if the outcome is unknown,
 * - with `declined` if the user is asked about the previous request, and doesn't want to send this one. If that was the same request and has
 *   succeeded, `run` resolves with its result instead.
 */
export function createIdempotentCall<Input, Result, Secret extends keyof Input & string = never>(
  key: string,
  {
    secret = [],
    send,
    existingIds,
    find,
    scope = () => '',
    idsScope = scope,
    fingerprint = input => input,
    resultPage,
    action = () => '提交一次',
    repeatableAction,
    mayArriveTwice = false,
    isDoneByReply = true,
    conflictText,
    continuesPrevious,
  }: CallOptions<Input, Result, Secret> & Lookup<StoredInput<Input, Secret>, Result>,
) {
  type StoredAttempt = Attempt<StoredInput<Input, Secret>>
  const { loadAttempts, saveAttempt, removeAttempt, runningScopes } = createAttemptLog<StoredAttempt>(`operation_${key}`)
  /** The ids of existing records when the form was opened. */
  const preparedIds = new Map<string, Promise<string[] | undefined>>()

  const withoutSecretFields = (input: Input) => (secret.length ? withoutSecrets(input as object, secret) : input) as StoredAttempt['what']
  const getFingerprint = (input: Input) => JSON.stringify(fingerprint(input))
  /** By the attempt's id, with secrets. Kept in memory only: after a restart, a request with a secret equals no earlier one. */
  const fingerprints = new Map<string, string>()
  const isSameRequest = ({ id, what }: StoredAttempt, input: Input) => (fingerprints.get(id) ?? getFingerprint(what as Input)) === getFingerprint(input)

  const askToRepeat = async (previousAttempt: StoredAttempt, input: Input, page: Page | null, unknownOutcomeText?: string) => {
    const canCompare = !secret.length || fingerprints.has(previousAttempt.id) // after a restart, the previous secrets are unknown
    const isChanged = repeatableAction && canCompare && !isSameRequest(previousAttempt, input)
    const content = buildRepeatQuestion(repeatableAction ?? action, previousAttempt, withoutSecretFields(input), { unknownOutcomeText, isChanged, now: getServerTime() })
    return (await showModal({ content, page, cancelText: '不用了', confirmText: '再次提交' })).confirm
  }

  /** Returns a function that looks for the result of this attempt. */
  const createLookup = ({ what: input, known: idsBefore }: StoredAttempt) => async () => {
    if (!find || !idsBefore) throw new Error('the outcome cannot be looked up')
    return find(input, (id) => {
      if (!isUsableId(id)) throw new Error('the server sent no usable id')
      return !idsBefore.includes(String(id))
    })
  }

  /** Returns nothing if the ids can't be read. */
  async function requestExistingIds(input: Input) {
    if (!existingIds) return []
    return abortOnUserSwitch(existingIds(withoutSecretFields(input))).then(ids => ids.map(String), () => undefined)
  }

  /** Prefers the ids that `fetchExistingIds` has read. They are used only once, because this request adds another id. */
  async function getExistingIds(input: Input) {
    const idsKey = String(idsScope(input))
    const ids = await preparedIds.get(idsKey)
    preparedIds.delete(idsKey)
    return ids ?? requestExistingIds(input)
  }

  /** Whether this request can be sent without knowing the outcome of the previous one: it is the same, and may arrive twice. */
  const isHarmlessRetry = (previousAttempt: StoredAttempt, input: Input) =>
    (typeof mayArriveTwice === 'function' ? mayArriveTwice(input) : mayArriveTwice) && isRecent(previousAttempt) && isSameRequest(previousAttempt, input)

  /**
   * Finds the outcome of the previous request. Returns its result if this request is the same and isn't wanted again, and nothing if this
   * request is to be sent. Otherwise throws, for example `declined`.
   */
  async function resolvePreviousAttempt(previousAttempt: StoredAttempt, input: Input, scopeKey: string) {
    const page = topPage() ?? null
    const lookUp = () => pollResult(createLookup(previousAttempt), { delays: [0], timeout: PREVIOUS_ATTEMPT_TIMEOUT }) // a single try
    let previousResult: Result | undefined
    /** Tells the user why the outcome is unknown. */
    let unknownOutcomeText = ''
    try {
      previousResult = await lookUp()
      const mayStillSucceed = !previousAttempt.isOver && isRecent(previousAttempt)
      if (previousResult === undefined && mayStillSucceed && !isHarmlessRetry(previousAttempt, input)) unknownOutcomeText = STILL_RUNNING_TEXT
    } catch (error) {
      if (isLoginFailure(error)) throw error
      if (isHarmlessRetry(previousAttempt, input)) return
      const mayRecoverSoon = isUnanswered(error) && isRecent(previousAttempt)
      if (mayRecoverSoon) throw previousAttempt.isOver ? NO_EFFECT_ERROR : createUnknownOutcomeError(resultPage, true /* the previous request */)
      unknownOutcomeText = resultPage ? createUnknownOutcomeError(resultPage).message : UNKNOWN_OUTCOME_TEXT
    }
    if (unknownOutcomeText) {
      if (!await askToRepeat(previousAttempt, input, page, unknownOutcomeText)) throw declined
      previousResult = await lookUp().catch(() => undefined) // it may have succeeded since the question
    }
    if (previousResult === undefined) return
    const acceptPreviousResult = () => {
      removeAttempt(scopeKey)
      return previousResult
    }
    const isContinued = continuesPrevious?.(input, previousAttempt.what)
    if (isContinued) return acceptPreviousResult()
    const isSameInput = isSameRequest(previousAttempt, input)
    const conflict = typeof conflictText === 'function' ? await conflictText(input) : conflictText
    if (conflict && !isSameInput) throw new AlreadyDoneError(conflict, acceptPreviousResult)
    const wantsAnother = !conflict && (repeatableAction ? await askToRepeat(previousAttempt, input, page) : !isSameInput)
    if (!wantsAnother && (!isSameInput || isContinued === false)) throw declined // the attempt stays stored, so the next tap asks again
    removeAttempt(scopeKey)
    return wantsAnother ? undefined : previousResult
  }

  const createAttempt = async (input: Input): Promise<StoredAttempt> => ({
    what: withoutSecretFields(input),
    id: createUuid(),
    at: getServerTime(),
    known: await Promise.race([getExistingIds(input), delay(EXISTING_IDS_TIMEOUT).then(() => undefined)]),
  })

  async function runOnce(input: Input, scopeKey: string) {
    if (!await isOnline()) throw NO_EFFECT_ERROR

    const previousAttempt: StoredAttempt | undefined = loadAttempts()[scopeKey]
    const previousResult = previousAttempt && await resolvePreviousAttempt(previousAttempt, input, scopeKey)
    if (previousResult !== undefined) return previousResult

    // A retry keeps the attempt's id. So a server that knows this idempotency key doesn't do the same thing twice.
    const isUnresolved = previousAttempt && scopeKey in loadAttempts() // `resolvePreviousAttempt` has removed it if it had succeeded
    const isRetry = isUnresolved && isRecent(previousAttempt) && isSameRequest(previousAttempt, input)
    const attempt = isRetry ? { ...previousAttempt, what: withoutSecretFields(input), at: getServerTime(), isOver: false } : await createAttempt(input)
    fingerprints.set(attempt.id, getFingerprint(input))
    saveAttempt(scopeKey, attempt)
    const request = abortOnUserSwitch(send(input, attempt.id))
    const isStored = () => loadAttempts()[scopeKey]?.at === attempt.at // otherwise another request has followed, or another user
    // A refusal means that nothing was done, also if it comes after a timeout.
    request.catch((error: unknown) => { if (isStored() && (isRefusal(error) || isLoginFailure(error))) removeAttempt(scopeKey) })
    /** For a success after the user was told that the outcome is unknown. They may have found it, or have sent another request, since. */
    function isNews() {
      if (!isDoneByReply || !isStored()) return false
      if (!find) removeAttempt(scopeKey) // with `find`, the next request finds the result itself, and asks whether the user wants another one
      return true
    }
    try {
      const result = await waitForReply(request)
      removeAttempt(scopeKey)
      return result
    } catch (error) {
      // Unless it was refused, the attempt stays stored if this throws, and is looked up again before the next one.
      const lateResult = await raceWithLateReply(error, request, resolveLostReply(error, createLookup(attempt), resultPage), isNews).catch((outcome: unknown) => {
        if (isStored() && !isOutcomeUnknown(outcome) && !isLoginFailure(outcome)) saveAttempt(scopeKey, { ...attempt, isOver: true })
        throw outcome
      })
      removeAttempt(scopeKey)
      return lateResult
    }
  }

  return {
    secret,
    /** Call it when a form opens. Reads `existingIds` ahead. Takes the fields that `idsScope` and `existingIds` use. */
    fetchExistingIds(input: PartialInput<Input> = {}) {
      preparedIds.set(String(idsScope(input as Input)), requestExistingIds(input as Input))
    },
    async run(input: Input) {
      const scopeKey = String(scope(input))
      if (runningScopes.has(scopeKey)) throw new Error('正在提交，请稍候')
      runningScopes.add(scopeKey)
      try {
        return await runOnce(input, scopeKey)
      } finally {
        runningScopes.delete(scopeKey)
      }
    },
    /** Also true when a sheet was closed and opened again. */
    isRunning: (scopeKey: string | number = '') => runningScopes.has(String(scopeKey)),
    /** The outcome of the last request is still unknown. */
    isUnresolved: (scopeKey: string | number = '') => String(scopeKey) in loadAttempts(),
    /**
     * Call it when the result has appeared by itself. Takes the attempt's scope, or a function that recognizes the attempt by its input.
     * Returns whether an attempt was waiting for the result.
     */
    markDone(scopeOrMatcher: string | number | ((input: StoredAttempt['what'], isNew: IsNew) => boolean) = '') {
      const resolvedAttempts = Object.entries(loadAttempts()).filter(([scopeKey, { what: input, known: idsBefore = [] }]) => {
        if (typeof scopeOrMatcher !== 'function') return scopeKey === String(scopeOrMatcher)
        return scopeOrMatcher(input, id => !idsBefore.includes(String(id))) // if the earlier ids couldn't be read, every record counts as new
      })
      for (const [scopeKey] of resolvedAttempts) removeAttempt(scopeKey)
      return resolvedAttempts.length > 0
    },
  }
}
