import { getDevice, getInstalledVersion } from '@/platform/device'
import { storage } from '@/platform/storage'
import { createUuid } from '@/platform/uuid'
import { wait } from '@/platform/wait'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import type { AuthSessionSnapshot } from '@/session/authSession'
import { hasAppPrivacyConsent } from '@/session/consent'
import type { PushAdapter } from './adapter'
import { outbox, timeToRetry } from './outbox'
import type { PushOperation } from './outbox'
import type { PushProvider } from './provider'
import type { Outcome } from './readPushReply'
import { sendOperation } from './sendOperation'

/** Storage key of this phone's id on the server. */
const INSTALLATION_ID_KEY = 'PUSH_INSTALLATION_ID'
/** Storage key of the last report that the server has confirmed. */
const LAST_REPORT_KEY = 'PUSH_LAST_REPORTED_TOKEN'
/** Storage key of the user to whom the server has bound this phone. Removed before each request that may change it. */
const BOUND_UID_KEY = 'PUSH_BOUND_UID'

/** Milliseconds. The longest wait for the unbind before a logout. */
const LOGOUT_TIMEOUT = 10_000

const TOKEN_RETRY_DELAYS_MS = [2000, 5000, 10_000, 30_000]
const OS_NAMES = { android: 'Android', ios: 'iOS', browser: '' }

/**
 * Reports this phone's push token to the server, and binds the phone to the signed-in user, whose notifications it then
 * gets. Before a logout, unbinds it.
 */
export function createPushRegistration(provider: PushProvider, adapter: PushAdapter) {
  let isPermissionChecked = false
  let isInitialized = false
  let currentRun: Promise<boolean> | undefined
  let currentUnbind: Promise<boolean> | undefined
  /** The login that is about to end. Until it has ended, or the logout has failed, the phone isn't bound again. */
  let endingSession: AuthSessionSnapshot | undefined
  let retryTimer: ReturnType<typeof setTimeout> | undefined
  /** Ends the current `pause` at once. */
  let skipPause = () => {}

  outbox.resetExhausted() // requests that have used up all attempts get new ones

  /** Resolves with whether the phone is registered and, if a user is signed in, bound to them. */
  async function start() {
    if (endingSession || !hasAppPrivacyConsent()) return false
    currentRun ??= register().finally(() => {
      currentRun = undefined
    })
    return currentRun
  }

  async function register() {
    try {
      if (!(await adapter.isSupported())) return false
    } catch (error) {
      console.warn(`[push] ${provider} capability check failed`, error)
      return false
    }
    try {
      const installationId = storage.getText(INSTALLATION_ID_KEY) || `install-${createUuid()}`
      storage.set(INSTALLATION_ID_KEY, installationId)
      await requestPermission()
      await initialize()
      const token = await waitForToken()
      if (!token || !(await reportInstallation(installationId, token))) return false
      let outcome = await bindCurrentUser(installationId)
      if (outcome === 'unknownPhone' && (await reportInstallation(installationId, token)))
        outcome = await bindCurrentUser(installationId)
      return outcome === 'done'
    } catch (error) {
      console.warn(`[push] ${provider} initialization failed`, error)
      return false
    }
  }

  async function initialize() {
    if (isInitialized || !hasAppPrivacyConsent()) return
    await adapter.initialize()
    isInitialized = true
  }

  /** Asks the user to allow notifications, once for each start of the app. */
  async function requestPermission() {
    if (isPermissionChecked) return
    isPermissionChecked = true
    const { enabled, canRequest } = await adapter.getNotificationPermission()
    if (enabled === false && canRequest && hasAppPrivacyConsent()) await adapter.requestNotificationPermission()
  }

  /** After the first start, the push service needs some time to issue a token. */
  async function waitForToken() {
    for (const delay of [0, ...TOKEN_RETRY_DELAYS_MS]) {
      if (delay) await pause(delay)
      if (!hasAppPrivacyConsent() || (delay && endingSession)) return '' // a logout doesn't wait for a token
      try {
        const token = await adapter.getRegistrationId()
        if (token) return token
      } catch (error) {
        console.warn(`[push] ${provider} registration token is not ready`, error)
      }
    }
    return ''
  }

  /** Does nothing if the server already has this token. Returns whether the server has it now. */
  async function reportInstallation(installation_id: string, push_token: string) {
    const context = await adapter.getRegistrationContext?.()
    const registration = context ? JSON.stringify([push_token, context]) : push_token
    if (storage.get(LAST_REPORT_KEY) === registration) return true

    // Removes a waiting report with older data.
    const currentData = Object.entries({ installation_id, push_token, ...context })
    outbox.keepOnly(
      ({ operation, body }) => operation !== 'report' || currentData.every(([name, value]) => body[name] === value),
    )
    const { platform, model, osVersion } = getDevice()
    const report =
      outbox.find('report') ??
      outbox.enqueue('report', {
        installation_id,
        push_token,
        provider,
        environment: 'production', // on an iPhone, `context` replaces it
        app_version: await getInstalledVersion(),
        device_model: model,
        os_version: `${OS_NAMES[platform]} ${osVersion}`.trim(),
        sdk_version: await adapter.getSdkVersion(),
        ...context,
      })
    if ((await sendIfDue(report)) !== 'done') return false
    storage.set(LAST_REPORT_KEY, registration)
    storage.remove(BOUND_UID_KEY) // after a new report, the phone is bound again
    return true
  }

  /**
   * If another user signs in meanwhile, then binds the phone to that user, whose own call of `start` only waits for
   * this run.
   */
  async function bindCurrentUser(installationId: string): Promise<Outcome> {
    const login = getAuthSessionSnapshot()
    const outcome = await bind(installationId, login)
    return isSameAuthSession(login, getAuthSessionSnapshot()) ? outcome : bindCurrentUser(installationId)
  }

  async function bind(installationId: string, { uid, token }: AuthSessionSnapshot) {
    const isSignedIn = uid && token
    if (!isSignedIn || storage.getText(BOUND_UID_KEY) === uid) return 'done'
    const operation = queueForUser('bind', uid, installationId)
    const outcome = await sendIfDue(operation, token)
    if (outcome === 'done') storage.set(BOUND_UID_KEY, uid)
    if (outcome === 'unknownPhone') {
      outbox.remove(operation.operation_id) // if it was postponed, the next bind would wait, too
      storage.remove(LAST_REPORT_KEY) // so that `register` reports the phone again
    }
    return outcome
  }

  /** Replaces all earlier binds and unbinds, because only the latest counts. */
  function queueForUser(operation: 'bind' | 'unbind', uid: string, installation_id: string) {
    storage.remove(BOUND_UID_KEY)
    outbox.keepOnly(
      queued => queued.operation === 'report' || (queued.operation === operation && queued.subject_uid === uid),
    )
    return outbox.find(operation) ?? outbox.enqueue(operation, { installation_id }, uid)
  }

  /** Also schedules the next attempt. */
  async function sendIfDue(operation: PushOperation, token?: string) {
    const isDue = timeToRetry(operation) === 0 && hasAppPrivacyConsent()
    const outcome = isDue ? await sendOperation(operation, token) : 'failed'
    scheduleRetry()
    return outcome
  }

  /** A bind waits for the report before it: until the report has succeeded, an attempt to bind would fail. */
  function scheduleRetry() {
    clearTimeout(retryTimer)
    const next = outbox.find('report') ?? outbox.find('bind')
    const delay = next ? timeToRetry(next) : Infinity
    if (delay < Infinity) retryTimer = setTimeout(start, delay)
  }

  function pause(ms: number) {
    return new Promise<void>(resolve => {
      const timer = setTimeout(resolve, ms)
      skipPause = () => {
        clearTimeout(timer)
        resolve()
      }
    })
  }

  /** Returns whether the user may sign out. */
  async function unbind() {
    const login = getAuthSessionSnapshot()
    if (!login.token) return true
    const deadline = Date.now() + LOGOUT_TIMEOUT
    endingSession = login
    skipPause()
    if (!(await endsInTime(currentRun))) return cancelLogout()
    const installationId = storage.getText(INSTALLATION_ID_KEY)
    const isKnownToServer = installationId && storage.getText(LAST_REPORT_KEY)
    if (!isKnownToServer) return true

    const wasBound = storage.getText(BOUND_UID_KEY) === login.uid
    const { operation_id } = queueForUser('unbind', login.uid, installationId)
    const outcome = await retryUntil(deadline, operation_id, login.token)
    // The server had nothing to unbind. That is a success only if the phone wasn't bound before.
    const wasNeverBound = outcome === 'nothingChanged' && !wasBound
    if (outcome === 'done' || outcome === 'unknownPhone' || wasNeverBound) return true

    outbox.remove(operation_id)
    return cancelLogout()
  }

  /** Continues without a logout. Returns whether the login has ended anyway. */
  function cancelLogout() {
    endingSession = undefined
    void start()
    return !getAuthSessionSnapshot().token
  }

  /** Whether `work` ends before `LOGOUT_TIMEOUT`. */
  const endsInTime = (work?: Promise<unknown>) =>
    Promise.race([Promise.resolve(work).then(() => true), wait(LOGOUT_TIMEOUT).then(() => false)])

  /** Sends the request with this id, and repeats it while it fails, until there is no time left for another attempt. */
  async function retryUntil(deadline: number, id: string, token: string) {
    let outcome: Outcome = 'failed'
    for (;;) {
      const operation = outbox.list().find(({ operation_id }) => operation_id === id)
      const delay = operation ? timeToRetry(operation) : Infinity
      const remaining = deadline - Date.now()
      if (!operation || delay >= remaining) return outcome // a finished request has left the outbox
      if (delay) await pause(delay)
      else outcome = await sendOperation(operation, token, remaining)
    }
  }

  return {
    start,

    /** Resolves with whether the phone no longer gets the notifications of the user who is about to sign out. */
    beforeLogout() {
      currentUnbind ??= unbind().finally(() => {
        currentUnbind = undefined
      })
      return currentUnbind
    },

    /** Call it after the login has changed, and also when the user stays because the logout has failed. */
    async onLoginChanged() {
      // The app also calls this when it confirms the current login. During an unbind, that must not bind the phone
      // again.
      if (currentUnbind && isSameAuthSession(endingSession, getAuthSessionSnapshot())) return false
      endingSession = undefined
      return start()
    },

    onSessionCleared() {
      endingSession = undefined
      storage.remove(BOUND_UID_KEY)
      outbox.keepOnly(({ operation }) => operation === 'report')
      scheduleRetry()
      skipPause()
    },
  }
}
