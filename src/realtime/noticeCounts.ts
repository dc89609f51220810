import { getNoticeListCount, readSupplyQuoteNotice } from '@/api/notices'
import { isRecord } from '@/domain/fields'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import type { NoticeCountData } from '@/session/store'
import { parseCount, toNumber } from '@/session/unread'

const POLL_INTERVAL = 2000
/**
 * Milliseconds. Several frames and reads often come at once. So a request waits for more of them, and for some time after the last
 * request.
 */
const BATCH_DELAY = 100
const MIN_REQUEST_INTERVAL = 800

let isStarted = false
let pollTimer: ReturnType<typeof setInterval> | undefined
/** The current request. Calls during it share its result. */
let currentRequest: Promise<boolean> | undefined
/** Something has changed since the current request was sent. */
let shouldPollAgain = false
/** Increases when the reply to the current request will be outdated. That reply is then discarded. */
let epoch = 0
/** Whether the last reply was discarded. */
let wasLastDiscarded = false
/** How often the user has read something. */
let readCount = 0

let lastRequestAt = -Infinity
/** The next request for frames and reads, which all calls until then share. */
let plannedRefresh: Promise<boolean> | undefined

let quoteReadRequest: { loginKey: string, result: Promise<boolean> } | undefined

const mayRequest = () => hasAppPrivacyConsent() && Boolean(useAppStore().token)
const isActive = () => isStarted && mayRequest()

/** Identifies the login, to discard replies for a previous one. */
function getLoginKey() {
  const { token, uid, supplyQuoteSessionGeneration } = useAppStore()
  return [token, uid, supplyQuoteSessionGeneration].join(' ')
}

function poll(): Promise<boolean> {
  if (!isActive()) {
    stop()
    return Promise.resolve(false)
  }
  if (currentRequest) return currentRequest
  lastRequestAt = performance.now()
  clearInterval(pollTimer)
  pollTimer = setInterval(poll, POLL_INTERVAL)
  const startState = { epoch, loginKey: getLoginKey() }
  const request = fetchCounts(startState).finally(() => {
    if (currentRequest !== request) return
    currentRequest = undefined
    wasLastDiscarded = startState.epoch !== epoch
    // A login takes several steps, and the counts of the last one shouldn't wait for the next poll.
    if ((shouldPollAgain || startState.loginKey !== getLoginKey()) && isActive()) void poll()
  })
  currentRequest = request
  shouldPollAgain = false
  return request
}

/** Takes the state when the request starts. If it has changed until the reply comes, discards the reply. */
async function fetchCounts(startState: { epoch: number, loginKey: string }) {
  const reply = await getNoticeListCount().catch(() => undefined)
  const isCurrent = startState.epoch === epoch && startState.loginKey === getLoginKey() && mayRequest()
  if (!isCurrent || !isRecord(reply?.data)) return false
  storeCounts(reply.data)
  return true
}

function storeCounts(data: NoticeCountData) {
  const store = useAppStore()
  const interactionCount = toNumber(data.interactive?.count)
  const messageCount = toNumber(data.socket_count)
  if (data.supply_quote !== undefined) store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(data.supply_quote)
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

/** The messages tab shows the last interaction only if its `list` isn't empty. */
function markLastInteraction(data: NoticeCountData): NoticeCountData {
  const lastMessage = data.interactive?.last_msg
  if (!isRecord(lastMessage) || !lastMessage.create_time) return data
  return { ...data, interactive: { ...data.interactive, last_msg: { ...lastMessage, list: [1] } } }
}

function refresh() {
  shouldPollAgain = currentRequest !== undefined
  return poll()
}

function refreshSoon() {
  const wait = Math.max(BATCH_DELAY, lastRequestAt + MIN_REQUEST_INTERVAL - performance.now())
  return plannedRefresh ??= new Promise(resolve => setTimeout(resolve, wait)).then(() => {
    plannedRefresh = undefined
    // Discards the reply to a running request, but never two in a row: if frames come all the time, no reply would ever be used.
    if (!wasLastDiscarded) epoch += 1
    // After the user has left the app, polling has stopped, but the app's icon still shows the count.
    return !isStarted && mayRequest() ? fetchCounts({ epoch, loginKey: getLoginKey() }) : refresh()
  })
}

function stop() {
  isStarted = false
  lastRequestAt = -Infinity
  clearInterval(pollTimer)
  pollTimer = undefined
  epoch += 1
  shouldPollAgain = false
  currentRequest = undefined
}

async function sendQuotesRead(loginKey: string) {
  const reply = await readSupplyQuoteNotice().catch(() => undefined)
  if (loginKey !== getLoginKey() || !isRecord(reply?.data)) return false
  const { snapshot } = reply.data
  if (!isRecord(snapshot) || parseCount(snapshot.unread_count) === undefined || parseCount(snapshot.version) === undefined) return false
  useAppStore().UPDATE_SUPPLY_QUOTE_SNAPSHOT(snapshot)
  return true
}

/**
 * Keeps the unread counters up to date with the server. All requests resolve with whether new counts have reached the store, and never
 * reject.
 */
export const noticeCountRefresher = {
  /** Requests the counts at once, and again two seconds after each request, while a user is signed in and has given consent. */
  start() {
    isStarted = true
    if (isActive() && pollTimer === undefined) void poll()
  },

  stop,
  refresh,

  /** For frames that report a change. */
  refreshFromRealtimeHint: refreshSoon,

  /** Call it after telling the server that something was read. Earlier replies no longer count. */
  refreshAfterRead() {
    epoch += 1
    readCount += 1
    return refreshSoon()
  },

  /** Call it when everything was read. The count of received quotes stays. */
  clearAndRefresh() {
    epoch += 1
    readCount += 1
    useAppStore().CLEAR_NOTICE_UNREAD_COUNT()
    return refresh()
  },

  /** Tells the server that the received quotes were seen. */
  markSupplyQuoteRead() {
    if (!useAppStore().token) return Promise.resolve(false)
    const loginKey = getLoginKey()
    if (quoteReadRequest?.loginKey === loginKey) return quoteReadRequest.result
    const request = { loginKey, result: sendQuotesRead(loginKey).finally(() => { if (quoteReadRequest === request) quoteReadRequest = undefined }) }
    quoteReadRequest = request
    return request.result
  },

  /** How often the user has read something. A list is outdated if this number has changed since it was requested. */
  getMutationGeneration: () => readCount,
}
