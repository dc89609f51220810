import { getNoticeListCount, readSupplyQuoteNotice } from '@/api/notices'
import { receiveQuoteSnapshot } from '@/domain/cards/unreadQuotes'
import { isRecord } from '@/domain/fields'
import { wait } from '@/platform/wait'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import type { NoticeCountData } from '@/session/store'
import { parseCount, toNumber } from '@/session/unread'

const POLL_INTERVAL = 2000
/**
 * Milliseconds. After a frame, the request for the counts waits this long, because more frames often follow at once.
 */
const BATCH_DELAY = 100
/** Milliseconds. After a frame, the request also waits until this time has passed since the last one. */
const MIN_REQUEST_INTERVAL = 800

let isStarted = false
let pollTimer: ReturnType<typeof setInterval> | undefined
/** The current request. Calls during it share its result. */
let currentRequest: Promise<boolean> | undefined
/** Something has changed since the current request was sent. */
let shouldPollAgain = false
/** Increases when the counts change. The reply to a request that was sent before is outdated, and is discarded. */
let countsVersion = 0
/** Whether the last reply was discarded because the counts had changed. */
let wasLastDiscarded = false
/** How often the user has read something, such as a chat or a notice. */
let readActionCount = 0

let lastRequestAt = -Infinity
/** The request that `refreshSoon` has planned. All calls until it is sent share it. */
let plannedRefresh: Promise<boolean> | undefined

/** The running request that marks received quotes as read. */
let quoteReadRequest: { loginKey: string; result: Promise<boolean> } | undefined

const mayRequest = () => hasAppPrivacyConsent() && Boolean(useAppStore().token)
const isActive = () => isStarted && mayRequest()

/**
 * Identifies the login, to discard replies for a previous one. `supplyQuoteSessionGeneration` counts the login changes.
 */
function getLoginKey() {
  const { token, uid, supplyQuoteSessionGeneration } = useAppStore()
  return [token, uid, supplyQuoteSessionGeneration].join(' ')
}

/** Requests the counts now, unless a request is running, and again after `POLL_INTERVAL`. */
function poll(): Promise<boolean> {
  if (!isActive()) {
    stop()
    return Promise.resolve(false)
  }
  if (currentRequest) return currentRequest
  lastRequestAt = performance.now()
  clearInterval(pollTimer)
  pollTimer = setInterval(poll, POLL_INTERVAL)
  const requestedVersion = countsVersion
  const loginKey = getLoginKey()
  const request = fetchCounts().finally(() => {
    if (currentRequest !== request) return
    currentRequest = undefined
    wasLastDiscarded = requestedVersion !== countsVersion
    // After a login, the store gets the token and the user one after the other. The new user's counts shouldn't wait
    // for the next poll.
    const hasLoginChanged = loginKey !== getLoginKey()
    if ((shouldPollAgain || hasLoginChanged) && isActive()) void poll()
  })
  currentRequest = request
  shouldPollAgain = false
  return request
}

/** Discards the reply if the counts or the login have changed meanwhile. */
async function fetchCounts() {
  const requestedVersion = countsVersion
  const loginKey = getLoginKey()
  const reply = await getNoticeListCount().catch(() => undefined)
  const isCurrent = requestedVersion === countsVersion && loginKey === getLoginKey() && mayRequest()
  if (!isCurrent || !isRecord(reply?.data)) return false
  storeCounts(reply.data)
  return true
}

function storeCounts(data: NoticeCountData) {
  const store = useAppStore()
  const interactionCount = toNumber(data.interactive?.count)
  const messageCount = toNumber(data.socket_count)
  if (data.supply_quote !== undefined) receiveQuoteSnapshot(data.supply_quote)
  store.UPDATE_UNREAD_COUNT({
    socket_count: messageCount,
    socket_count_user: toNumber(data.socket_count_user),
    socket_count_mer: toNumber(data.socket_count_mer),
    socket_count_sys: toNumber(data.socket_count_sys),
    interactive_count: interactionCount,
    total_count: interactionCount + messageCount,
  })
  store.UPDATE_NOTICE_COUNT_DATA(markLastInteraction(data))
}

/**
 * Adds a `list` with an item to the last interaction: the messages tab shows the interaction only if its list isn't
 * empty.
 */
function markLastInteraction(data: NoticeCountData): NoticeCountData {
  const lastMessage = data.interactive?.last_msg
  if (!isRecord(lastMessage) || !lastMessage.create_time) return data
  return { ...data, interactive: { ...data.interactive, last_msg: { ...lastMessage, list: [1] } } }
}

/** Requests the counts now, or as soon as the current request has ended. */
function refresh() {
  shouldPollAgain = currentRequest !== undefined
  return poll()
}

/** Requests the counts after a short wait, so that many frames cause few requests. */
function refreshSoon() {
  const delay = Math.max(BATCH_DELAY, lastRequestAt + MIN_REQUEST_INTERVAL - performance.now())
  plannedRefresh ??= wait(delay).then(() => {
    plannedRefresh = undefined
    // Discards the reply to a running request, but never two in a row: if frames come all the time, no reply would ever
    // be used.
    if (!wasLastDiscarded) countsVersion += 1
    // After the user has left the app, polling has stopped, but the app's icon still shows the count.
    return !isStarted && mayRequest() ? fetchCounts() : refresh()
  })
  return plannedRefresh
}

function stop() {
  isStarted = false
  lastRequestAt = -Infinity
  clearInterval(pollTimer)
  pollTimer = undefined
  countsVersion += 1
  shouldPollAgain = false
  currentRequest = undefined
}

const isCount = (value: unknown) => parseCount(value) !== undefined

async function markQuotesRead(loginKey: string) {
  const reply = await readSupplyQuoteNotice().catch(() => undefined)
  if (loginKey !== getLoginKey() || !isRecord(reply?.data)) return false
  const { snapshot } = reply.data
  const isValid = isRecord(snapshot) && [snapshot.unread_count, snapshot.version].every(isCount)
  if (isValid) receiveQuoteSnapshot(snapshot)
  return isValid
}

/**
 * Keeps the unread counters up to date with the server. All requests resolve with whether new counts have reached the
 * store, and never reject.
 */
export const noticeCountRefresher = {
  /**
   * Requests the counts at once, and again two seconds after each request, while a user is signed in and has given
   * consent.
   */
  start() {
    isStarted = true
    if (isActive() && pollTimer === undefined) void poll()
  },

  stop,
  refresh,

  /** For frames that report a change. */
  refreshFromRealtimeHint: refreshSoon,

  /** Call it after the server has marked something as read. Replies to earlier requests are discarded. */
  refreshAfterRead() {
    countsVersion += 1
    readActionCount += 1
    return refreshSoon()
  },

  /** Call it after the server has marked everything as read. The count of received quotes stays. */
  clearAndRefresh() {
    countsVersion += 1
    readActionCount += 1
    useAppStore().CLEAR_NOTICE_UNREAD_COUNT()
    return refresh()
  },

  /** Marks the received quotes as read on the server. */
  markSupplyQuoteRead() {
    if (!useAppStore().token) return Promise.resolve(false)
    const loginKey = getLoginKey()
    if (quoteReadRequest?.loginKey === loginKey) return quoteReadRequest.result
    const result = markQuotesRead(loginKey).finally(() => {
      if (quoteReadRequest?.result === result) quoteReadRequest = undefined
    })
    quoteReadRequest = { loginKey, result }
    return result
  },

  /**
   * How often the user has read something. If the number has changed since a list was requested, its unread counts are
   * outdated.
   */
  getMutationGeneration: () => readActionCount,
}
