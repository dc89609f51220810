import { onScopeDispose, watch } from 'vue'
import { isCopy } from '@/domain/messages/message'
import type { Message } from '@/domain/messages/message'
import { learnShapes } from '@/domain/messages/pictureShapes'
import { useAppEvent } from '@/platform/events'
import { reasonOf } from '@/screen/problem'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { isLoginFailure } from '@/session/errors'
import { loadBodies } from './bodies'
import { isKnown, takeIn } from './room'
import type { Room } from './room'
import { deleteMissing, loadedMessages, hasMessage, countsAsUnread, newestId, withoutOlder } from './timeline/timeline'

const PAGE = 20
/** Milliseconds until the page shows a timeout. */
const HISTORY_TIMEOUT = 10_000
const RETRY = 3000
/** After more missed pages, the room keeps only the newest messages. */
const MAX_MISSED_PAGES = 25
/** Seconds in which a message can be withdrawn. */
const WITHDRAWABLE = 120
/** Above this number, old messages are removed from memory while the reader is at the end. */
const MAX_HELD = 1000

/** Loads missed messages when the room opens and after each reconnect. */
export function useHistory(room: Room) {
  const isHere = useStaleGuard().start()
  const newestGuard = useStaleGuard()
  const olderGuard = useStaleGuard()
  /** Messages after this id may be missing. */
  let gapAfter: number | undefined
  let retryTimer: ReturnType<typeof setTimeout> | undefined

  const isLoaded = () => room.history === 'loaded'

  async function fetchPage(page: number, before?: number) {
    const sources = await room.line.loadPage(room.chat, page, PAGE, before)
    await Promise.all([loadBodies(sources), learnShapes(sources)])
    return sources
  }

  let latestLoad = Promise.resolve()

  /** Loads the newest page. After a reconnect, also older pages, until they meet the loaded messages. */
  function loadNewest(page?: number) {
    latestLoad = load(page)
    return latestLoad
  }

  /** Returns whether all messages up to the newest one are loaded. */
  async function readNewest() {
    for (let round = loadNewest(); ; round = latestLoad) {
      await round
      if (round === latestLoad) return isLoaded() && gapAfter === undefined
    }
  }

  /** The newest message that no missed withdrawal can have changed. In groups a withdrawal is a message of its own. */
  function getLastCertainId() {
    const held = loadedMessages(room.timeline)
    const since = (held.at(-1)?.time ?? 0) - WITHDRAWABLE
    if (room.chat.kind === 'group' || !held.length) return newestId(room.timeline)
    return (held.findLast(({ time }) => time < since) ?? held[0]!).id!
  }

  async function load(page = 1) {
    if (!isKnown(room)) return
    clearTimeout(retryTimer)
    const isLatest = newestGuard.start()
    if (isLoaded()) gapAfter ??= getLastCertainId()
    else room.history = 'loading'
    // Shows the timeout. A later response is still used.
    const timeoutTimer = setTimeout(() => { if (isLatest() && !isLoaded()) fail() }, HISTORY_TIMEOUT)
    try {
      for (let isClosed = false; !isClosed; page++) {
        const known = page === 1 ? newestId(room.timeline) : 0
        const sources = await fetchPage(page)
        const before = room.timeline
        // After another reconnect, a newer round loads more. Until it has finished, this response is used, too.
        if (!isHere() || (!isLatest() && isLoaded() && gapAfter === undefined)) return
        const isFirst = !isLoaded()
        const messages = takeIn(room, sources)
        if (!isFirst && !room.following) room.unseen += messages.filter(message => message.id > gapAfter! && countsAsUnread(message) && !hasMessage(before, message.id)).length
        if (room.chat.kind === 'group') room.timeline = deleteMissing(room.timeline, messages, known)
        if (isFirst) {
          dropOlderThan(messages[0])
          room.isComplete = !messages.length
          room.history = 'loaded'
          if (!isLatest()) gapAfter = messages.at(-1)?.id ?? 0 // the newer round loads up to this message
        }
        if (!isLatest()) return
        if (page === MAX_MISSED_PAGES) dropOlderThan(messages[0])
        isClosed = isFirst || !messages.length || messages[0]!.id <= gapAfter! || page === MAX_MISSED_PAGES
        // An admin may have deleted older messages, too. Removes them from memory; scrolling up loads them again.
        if (isClosed && room.following && room.chat.kind === 'group') dropOlderThan(messages[0])
      }
      gapAfter = undefined
    } catch (error) {
      if (!isHere() || !isLatest()) return
      if (isLoaded()) retryTimer = setTimeout(loadNewest, RETRY, page)
      else fail(error)
    } finally {
      clearTimeout(timeoutTimer)
    }
  }

  function fail(error?: unknown) {
    room.failure = reasonOf(error, '服务器没有响应，请稍后再试')
    room.history = 'failed'
  }

  /** Removes older messages, because there may be a gap before this one. Scrolling up loads them again. */
  function dropOlderThan(oldest?: Message) {
    const timeline = oldest ? withoutOlder(room.timeline, oldest.id) : room.timeline
    if (timeline === room.timeline) return
    olderGuard.cancel()
    room.timeline = timeline
    room.isComplete = false
  }

  /** Returns whether all messages since this one are loaded. In a busy group, that may take many pages. */
  async function readSince(id: number) {
    if (!await readNewest()) return false
    for (let pages = 0; id && !room.isComplete && (loadedMessages(room.timeline)[0]?.id ?? 0) > id && pages < MAX_MISSED_PAGES; pages++) {
      await loadOlder()
      if (room.missesOlder || !isHere()) return false
    }
    return true
  }

  let olderLoad: Promise<void> | undefined
  const loadOlder = () => olderLoad ??= fetchOlder().finally(() => { olderLoad = undefined })

  async function fetchOlder() {
    if (room.history === 'failed') return loadNewest()
    if (!isLoaded() || room.isComplete) return
    const isWanted = olderGuard.start()
    const held = loadedMessages(room.timeline)
    const oldest = held[0]?.id ?? Infinity
    room.loadingOlder = true
    room.missesOlder = false
    try {
      // New messages shift the pages, so the next page follows from the number of loaded messages.
      let first: Message | undefined
      for (let page = Math.max(2, Math.floor(held.length / PAGE) + 1), hasOlder = false; !hasOlder && !room.isComplete; page++) {
        const sources = await fetchPage(page, oldest)
        if (!isWanted()) return
        const messages = takeIn(room, sources)
        if (room.chat.kind === 'group') room.timeline = deleteMissing(room.timeline, messages, 0)
        hasOlder = messages.some(({ id }) => id < oldest)
        room.isComplete = !messages.length || messages[0]!.id === first?.id // some servers repeat their last page for ever
        first = messages[0]
      }
    } catch (error) {
      room.missesOlder = isWanted() && !isLoginFailure(error)
    } finally {
      room.loadingOlder = false
    }
  }

  function reloadAll() {
    olderGuard.cancel()
    room.timeline = { ...room.timeline, entries: room.timeline.entries.filter(isCopy) }
    room.history = 'loading'
    void loadNewest()
  }

  watch(() => isKnown(room), () => loadNewest(), { immediate: true })
  for (const event of ['socket_open', 'frame_skipped'] as const) useAppEvent(event, () => loadNewest())
  useAppEvent('groupChatHistoryDeleted', ({ groupId, isAllSelected }) => {
    if (isAllSelected && room.chat.kind === 'group' && String(groupId) === String(room.chat.group_id)) reloadAll()
  })
  // After all loaded messages were deleted, loads older ones.
  watch(() => isLoaded() && !room.isComplete && room.timeline.entries.every(isCopy), (isEmpty) => { if (isEmpty) reloadAll() })
  onScopeDispose(() => clearTimeout(retryTimer))

  watch(() => room.following && room.timeline.entries.length > MAX_HELD, (tooMany) => {
    if (tooMany) dropOlderThan(loadedMessages(room.timeline).at(-MAX_HELD / 2) as Message | undefined)
  })

  return { loadNewest, readSince, loadOlder }
}
