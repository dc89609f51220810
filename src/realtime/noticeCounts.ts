import { getNoticeListCount, readSupplyQuoteNotice } from '@/api/notices'
import { isRecord } from '@/domain/fields'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import type { NoticeCountData } from '@/session/store'
import { parseCount, toNumber } from '@/session/unread'

const POLL_EVERY = 2000
/** Milliseconds. Frames and reads come in bursts, so one request waits for more of them, and requests keep a minimum distance. */
const GATHER = 100
const ASK_EVERY = 800

let started = false
let timer: ReturnType<typeof setInterval> | undefined
/** The current request. Calls during it share its result. */
let running: Promise<boolean> | undefined
let askAgain = false
/** Increases when the response of the current request will be outdated. */
let epoch = 0
/** Whether the last response was discarded. */
let missed = false
let reads = 0

let askedAt = -Infinity
/** The next request for frames and reads, which all calls until then share. */
let planned: Promise<boolean> | undefined

let quoteRead: { login: string, result: Promise<boolean> } | undefined

const mayAsk = () => hasAppPrivacyConsent() && Boolean(useAppStore().token)
const isActive = () => started && mayAsk()

function currentLogin() {
  const { token, uid, supplyQuoteSessionGeneration } = useAppStore()
  return [token, uid, supplyQuoteSessionGeneration].join(' ')
}

function poll(): Promise<boolean> {
  if (!isActive()) {
    stop()
    return Promise.resolve(false)
  }
  if (running) return running
  askedAt = performance.now()
  clearInterval(timer)
  timer = setInterval(poll, POLL_EVERY)
  const asked = { epoch, login: currentLogin() }
  const mine = fetchCounts(asked).finally(() => {
    if (running !== mine) return
    running = undefined
    missed = asked.epoch !== epoch
    // A login takes several steps, and the counts of the last one shouldn't wait for the next poll.
    if ((askAgain || asked.login !== currentLogin()) && isActive()) void poll()
  })
  running = mine
  askAgain = false
  return mine
}

async function fetchCounts(asked: { epoch: number, login: string }) {
  const reply = await getNoticeListCount().catch(() => undefined)
  if (asked.epoch !== epoch || asked.login !== currentLogin() || !mayAsk() || !isRecord(reply?.data)) return false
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
  const last = data.interactive?.last_msg
  if (!isRecord(last) || !last.create_time) return data
  return { ...data, interactive: { ...data.interactive, last_msg: { ...last, list: [1] } } }
}

function refresh() {
  askAgain = running !== undefined
  return poll()
}

function refreshSoon() {
  const wait = Math.max(GATHER, askedAt + ASK_EVERY - performance.now())
  return planned ??= new Promise(resolve => setTimeout(resolve, wait)).then(() => {
    planned = undefined
    // Discards the response of a running request, but never two in a row: under steady frames, none would ever count.
    if (!missed) epoch += 1
    // After the user has left the app, its icon still shows the count.
    return !started && mayAsk() ? fetchCounts({ epoch, login: currentLogin() }) : refresh()
  })
}

function stop() {
  started = false
  askedAt = -Infinity
  clearInterval(timer)
  timer = undefined
  epoch += 1
  askAgain = false
  running = undefined
}

async function tellQuotesRead(login: string) {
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
    if (isActive() && timer === undefined) void poll()
  },

  stop,
  refresh,

  /** For frames that report a change. */
  refreshFromRealtimeHint: refreshSoon,

  /** Call it after telling the server that something was read. Earlier responses no longer count. */
  refreshAfterRead() {
    epoch += 1
    reads += 1
    return refreshSoon()
  },

  /** Call it when everything was read. The count of received quotes stays. */
  clearAndRefresh() {
    epoch += 1
    reads += 1
    useAppStore().CLEAR_NOTICE_UNREAD_COUNT()
    return refresh()
  },

  /** Tells the server that the received quotes were seen. */
  markSupplyQuoteRead() {
    if (!useAppStore().token) return Promise.resolve(false)
    const login = currentLogin()
    if (quoteRead?.login === login) return quoteRead.result
    const mine = { login, result: tellQuotesRead(login).finally(() => { if (quoteRead === mine) quoteRead = undefined }) }
    quoteRead = mine
    return mine.result
  },

  /** How often something was read here. A list that was requested before the last time is outdated. */
  getMutationGeneration: () => reads,
}
