import { onScopeDispose, watch } from 'vue'
import type { MessageRecord } from '@/api/chats'
import { isLocalCopy } from '@/domain/messages/message'
import type { Message } from '@/domain/messages/message'
import { loadPictureRatios } from '@/domain/messages/pictureRatios'
import { useAppEvent } from '@/platform/events'
import { getReason } from '@/screen/problem'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { isLoginFailure } from '@/session/errors'
import { WITHDRAWAL_SECONDS } from './menu/mayWithdraw'
import { loadBodyComponents } from './messageBodies'
import { addToTimeline, isChatIdKnown, isRoomOfGroup } from './room'
import type { Room } from './room'
import {
  countsAsUnread,
  deleteMissing,
  getLoadedMessages,
  getNewestId,
  hasMessage,
  withoutOlder,
} from './timeline/timeline'
import type { Timeline } from './timeline/timeline'

export const HISTORY_PAGE_SIZE = 20
/** Milliseconds until the page shows a timeout. */
const HISTORY_TIMEOUT = 10_000
const RETRY_DELAY = 3000
/** After more missed pages, the room keeps only the newest messages. */
const MAX_MISSED_PAGES = 25
/** Above this number, half of the messages are removed from memory while the user is at the end of the list. */
const MAX_LOADED_MESSAGES = 1000

/**
 * Loads the newest messages when the room opens, missed ones after each reconnect, and older ones while the user
 * scrolls up.
 */
export function useHistory(room: Room) {
  /**
   * False once the login has changed, or the conversation has ended, which can be later than its page. `isCurrent` in
   * the functions below is about a single load: it is also false after a newer one has started.
   */
  const isSessionCurrent = useStaleGuard().start()
  const newestGuard = useStaleGuard()
  const olderGuard = useStaleGuard()
  /** Set after a reconnect, until all missed messages are loaded: messages after this id may be missing. */
  let gapStartId: number | undefined
  let retryTimer: ReturnType<typeof setTimeout> | undefined

  const isLoaded = () => room.historyState === 'loaded'

  /** `beforeId` is the id of the oldest loaded message. Only chats with customers use it. */
  async function fetchPage(page: number, beforeId?: number) {
    const records = await room.connection.loadPage(room.chat, page, HISTORY_PAGE_SIZE, beforeId)
    await Promise.all([loadBodyComponents(records), loadPictureRatios(records)])
    return records
  }

  let latestLoad = Promise.resolve()

  /**
   * Loads the newest page. After a reconnect, also older pages, until they meet the loaded messages. `page` continues a
   * load that failed there.
   */
  function loadNewest(page?: number) {
    latestLoad = loadNewestPages(page)
    return latestLoad
  }

  /** Also waits for loads that start meanwhile, after a reconnect. Returns whether all newest messages are loaded. */
  async function loadAllNewest() {
    let finishedLoad: typeof latestLoad
    void loadNewest()
    do {
      finishedLoad = latestLoad
      await finishedLoad
    } while (finishedLoad !== latestLoad)
    return isLoaded() && gapStartId === undefined
  }

  /**
   * After a reconnect, the messages after this id are loaded. In groups these are the new ones. Elsewhere a withdrawal
   * is no new message: it changes the withdrawn one. So messages that may have been withdrawn meanwhile load again.
   */
  function findGapStartId() {
    const loaded = getLoadedMessages(room.timeline)
    if (room.chat.kind === 'group' || !loaded.length) return getNewestId(room.timeline)
    const withdrawableSince = loaded.at(-1)!.time - WITHDRAWAL_SECONDS
    return (loaded.findLast(({ time }) => time < withdrawableSince) ?? loaded[0]!).id
  }

  async function loadNewestPages(page = 1) {
    if (!isChatIdKnown(room)) return
    clearTimeout(retryTimer)
    const isCurrent = newestGuard.start()
    if (isLoaded()) gapStartId ??= findGapStartId()
    else room.historyState = 'loading'
    // Only shows the error: a later reply is still used.
    const timeoutTimer = setTimeout(() => {
      if (isCurrent() && !isLoaded()) setFailed()
    }, HISTORY_TIMEOUT)
    try {
      while (await loadNewestPage(page, isCurrent)) page += 1
    } catch (error) {
      if (!isSessionCurrent() || !isCurrent()) return
      if (isLoaded()) retryTimer = setTimeout(loadNewest, RETRY_DELAY, page)
      else setFailed(error)
    } finally {
      clearTimeout(timeoutTimer)
    }
  }

  /** Returns whether the next older page is needed, too. */
  async function loadNewestPage(page: number, isCurrent: () => boolean) {
    // Read before the request, so that messages which arrive meanwhile stay. Only the newest page needs it.
    const newestKnownId = page === 1 ? getNewestId(room.timeline) : 0
    const records = await fetchPage(page)
    // A newer load asks for the same pages. Until it has finished, this reply is used, too.
    const hasNewerLoadFinished = !isCurrent() && isLoaded() && gapStartId === undefined
    if (!isSessionCurrent() || hasNewerLoadFinished) return false
    const timelineBefore = room.timeline
    const messages = addPage(records, newestKnownId)
    if (!isLoaded()) {
      showFirstPage(messages)
      // A newer load now goes on until it meets this page.
      gapStartId = isCurrent() ? undefined : (messages.at(-1)?.id ?? 0)
      return false
    }
    if (!room.followsNewest) countUnseen(messages, timelineBefore)
    return isCurrent() && !closeGap(messages, page === MAX_MISSED_PAGES)
  }

  /** Removes messages that the page lacks: an admin of the group has deleted them. */
  function addPage(records: readonly MessageRecord[], newestKnownId?: number) {
    const messages = addToTimeline(room, records)
    if (room.chat.kind === 'group') room.timeline = deleteMissing(room.timeline, messages, newestKnownId)
    return messages
  }

  function showFirstPage(messages: readonly Message[]) {
    dropOlderThan(messages[0]) // between older ones and this page, some may be missing
    room.isHistoryComplete = !messages.length
    room.historyState = 'loaded'
  }

  function countUnseen(messages: readonly Message[], timelineBefore: Timeline) {
    const isMissed = ({ id }: Message) => id > gapStartId! && !hasMessage(timelineBefore, id)
    room.unseenCount += messages.filter(message => isMissed(message) && countsAsUnread(message)).length
  }

  /** Returns false while messages are missing before this page. After the last page, they are left out. */
  function closeGap(messages: readonly Message[], isLastPage: boolean) {
    const meetsLoadedMessages = !messages.length || messages[0]!.id <= gapStartId!
    if (!meetsLoadedMessages && !isLastPage) return false
    gapStartId = undefined
    // An admin may have deleted older messages, too. They stay while the user is reading them.
    const mayHaveDeletedMessages = room.chat.kind === 'group' && room.followsNewest
    if (isLastPage || mayHaveDeletedMessages) dropOlderThan(messages[0])
    return true
  }

  function setFailed(error?: unknown) {
    room.historyError = getReason(error, '服务器没有响应，请稍后再试')
    room.historyState = 'failed'
  }

  /** Removes the messages before this one from memory. Scrolling up loads them again. */
  function dropOlderThan(oldest?: Message) {
    const timeline = oldest ? withoutOlder(room.timeline, oldest.id) : room.timeline
    if (timeline === room.timeline) return
    olderGuard.cancel()
    room.timeline = timeline
    room.isHistoryComplete = false
  }

  /**
   * Loads the messages since the one with this id, but at most `MAX_MISSED_PAGES` older pages. Returns false after a
   * failure, but not when it stops at this limit.
   */
  async function loadSince(id: number) {
    if (!(await loadAllNewest())) return false
    const isMissing = () => id > 0 && !room.isHistoryComplete && (getLoadedMessages(room.timeline)[0]?.id ?? 0) > id
    for (let pageCount = 0; isMissing() && pageCount < MAX_MISSED_PAGES; pageCount++) {
      await loadOlder()
      if (room.hasLoadOlderFailed || !isSessionCurrent()) return false
    }
    return true
  }

  let olderLoad: Promise<void> | undefined
  const loadOlder = () =>
    (olderLoad ??= fetchOlder().finally(() => {
      olderLoad = undefined
    }))

  async function fetchOlder() {
    if (room.historyState === 'failed') return loadNewest()
    if (!isLoaded() || room.isHistoryComplete) return
    const isCurrent = olderGuard.start()
    room.isLoadingOlder = true
    room.hasLoadOlderFailed = false
    try {
      await findOlderPage(isCurrent)
    } catch (error) {
      room.hasLoadOlderFailed = isCurrent() && !isLoginFailure(error)
    } finally {
      room.isLoadingOlder = false
    }
  }

  /** Loads pages until one of them has older messages than the list, or the history is complete. */
  async function findOlderPage(isCurrent: () => boolean) {
    const loaded = getLoadedMessages(room.timeline)
    const oldestId = loaded[0]?.id ?? Infinity
    let hasFoundOlder = false
    let previousPage: readonly Message[] = []
    // New messages shift the pages, so the next page follows from the number of loaded messages.
    let page = Math.max(2, Math.floor(loaded.length / HISTORY_PAGE_SIZE) + 1)
    for (; !hasFoundOlder && !room.isHistoryComplete; page++) {
      const records = await fetchPage(page, oldestId)
      if (!isCurrent()) return
      const messages = addPage(records)
      hasFoundOlder = messages.some(({ id }) => id < oldestId)
      const isRepeated = messages[0]?.id === previousPage[0]?.id // some servers repeat their last page for ever
      room.isHistoryComplete = !messages.length || isRepeated
      previousPage = messages
    }
  }

  function reloadAll() {
    olderGuard.cancel()
    room.timeline = { ...room.timeline, entries: room.timeline.entries.filter(isLocalCopy) }
    room.historyState = 'loading'
    void loadNewest()
  }

  watch(
    () => isChatIdKnown(room),
    () => loadNewest(),
    { immediate: true },
  )
  for (const event of ['socket_open', 'frame_skipped'] as const) useAppEvent(event, () => loadNewest())
  useAppEvent('groupChatHistoryDeleted', ({ groupId, isAllSelected }) => {
    // With `isAllSelected`, all messages of a member were deleted, and the event doesn't list them.
    if (isAllSelected && isRoomOfGroup(room, groupId)) reloadAll()
  })
  // When all loaded messages were deleted one by one, older ones may remain on the server.
  const mayHaveOlderMessages = () => isLoaded() && !room.isHistoryComplete
  watch(
    () => mayHaveOlderMessages() && room.timeline.entries.every(isLocalCopy),
    isEmpty => {
      if (isEmpty) reloadAll()
    },
  )
  onScopeDispose(() => clearTimeout(retryTimer))

  watch(
    () => room.followsNewest && room.timeline.entries.length > MAX_LOADED_MESSAGES,
    hasTooMany => {
      if (hasTooMany) dropOlderThan(getLoadedMessages(room.timeline).at(-MAX_LOADED_MESSAGES / 2))
    },
  )

  return { loadNewest, loadSince, loadOlder }
}
