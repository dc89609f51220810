import { getNoticeListCount, readSupplyQuoteNotice } from '@/api/notices'
import { isRecord } from '@/domain/fields'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import type { NoticeCountData } from '@/session/store'
import { parseCount, toNumber } from '@/session/unread'

const POLL_INTERVAL = 2000
/** Milliseconds. Frames and reads come in bursts, so one request waits for more of them, and requests keep a minimum distance. */
const BATCH_DELAY = 100
const MIN_REQUEST_INTERVAL = 800

let started = false
let pollTimer: ReturnType<typeof setInterval> | undefined
/** The current request. Calls during it share its result. */
let currentRequest: Promise<boolean> | undefined
let pollAgain = false
/** Increases when the response of the current request will be outdated. */
let epoch = 0
/** Whether the last response was discarded. */
let lastDiscarded = false
let readCount = 0

let lastRequestAt = -Infinity
/** The next request for frames and reads, which all calls until then share. */
let plannedRefresh: Promise<boolean> | undefined

let quoteReadRequest: { login: string, result: Promise<boolean> } | undefined

const mayRequest = () => hasAppPrivacyConsent() && Boolean(useAppStore().token)
const isActive = () => started && mayRequest()

function currentLogin() {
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
  const requestedFor = { epoch, login: currentLogin() }
  const request = fetchCounts(requestedFor).finally(() => {
    if (currentRequest !== request) return
    currentRequest = undefined
    lastDiscarded = requestedFor.epoch !== epoch
    // A login takes several steps, and the counts of the last one shouldn't wait for the next poll.
    if ((pollAgain || requestedFor.login !== currentLogin()) && isActive()) void poll()
  })
  currentRequest = request
  pollAgain = false
  return request
}

async function fetchCounts(requestedFor: { epoch: number, login: string }) {
  const reply = await getNoticeListCount().catch(() => undefined)
  if (requestedFor.epoch !== epoch || requestedFor.login !== currentLogin() || !mayRequest() || !isRecord(reply?.data)) return false
  commit(reply.data)
  return true
}

function commit(data: NoticeCountData) {
  const store = useAppStore()
  const interactions = toNumber(data.interactive?.count)
  const messages = toNumber(data.socket_count)
  if (data.supply_quote !== undefined) store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(data.supply_quote)
  store.UPDATE_UNREAD_COUNT({
    socket_count: messages,
    socket_count_user: toNumber(data.socket_count_user),
    socket_count_mer: toNumber(data.socket_count_mer),
    socket_count_sys: toNumber(data.socket_count_sys),
    interactive_count: interactions,
    total_count: interactions + messages,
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
  pollAgain = currentRequest !== undefined
  return poll()
}

function refreshSoon() {
  const wait = Math.max(BATCH_DELAY, lastRequestAt + MIN_REQUEST_INTERVAL - performance.now())
  return plannedRefresh ??= new Promise(resolve => setTimeout(resolve, wait)).then(() => {
    plannedRefresh = undefined
    // Discards the response of a running request, but never two in a row: under steady frames, none would ever count.
    if (!lastDiscarded) epoch += 1
    // After the user has left the app, its icon still shows the count.
    return !started && mayRequest() ? fetchCounts({ epoch, login: currentLogin() }) : refresh()
  })
}

function stop() {
  started = false
  lastRequestAt = -Infinity
  clearInterval(pollTimer)
  pollTimer = undefined
  epoch += 1
  pollAgain = false
  currentRequest = undefined
}

async function sendQuotesRead(login: string) {
  const reply = await readSupplyQuoteNotice().catch(() => undefined)
  if (login !== currentLogin() || !isRecord(reply?.data)) return false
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
    started = true
    if (isActive() && pollTimer === undefined) void poll()
  },

  stop,
  refresh,

  /** For frames that report a change. */
  refreshFromRealtimeHint: refreshSoon,

  /** Call it after telling the server that something was read. Earlier responses no longer count. */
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
    const login = currentLogin()
    if (quoteReadRequest?.login === login) return quoteReadRequest.result
    const request = { login, result: sendQuotesRead(login).finally(() => { if (quoteReadRequest === request) quoteReadRequest = undefined }) }
    quoteReadRequest = request
    return request.result
  },

  /** How often something was read here. A list that was requested before the last time is outdated. */
  getMutationGeneration: () => readCount,
}
