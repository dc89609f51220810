import { onScopeDispose, watch } from 'vue'
import { isCopy } from '@/domain/messages/message'
import type { Message } from '@/domain/messages/message'
import { learnShapes } from '@/domain/messages/pictureShapes'
import { useAppEvent } from '@/platform/events'
import { reasonOf } from '@/screen/problem'
import { useCurrent } from '@/screen/useCurrent'
import { isLoginFailure } from '@/session/errors'
import { loadBodies } from './bodies'
import { isKnown, takeIn } from './room'
import type { Room } from './room'
import { forgetMissing, heldMessages, holds, isNews, newestId, withoutOlder } from './timeline/timeline'

const PAGE = 20
/** In ms: so long may a page say nothing. */
const PATIENCE = 10_000
const RETRY = 3000
/** Who has missed more than this begins anew with the newest messages. */
const MOST_MISSED_PAGES = 25
/** In seconds: so long can somebody take a message back. */
const WITHDRAWABLE = 120
/** A room that runs all day lets distant messages go while the reader is at the end. */
const MOST_HELD = 1000

/** Brings what was written while the room didn't listen: before it was opened, and whenever the line was broken. */
export function useHistory(room: Room) {
  const isHere = useCurrent().begin()
  const newest = useCurrent()
  const older = useCurrent()
  /** Behind this message some may be missing. */
  let gapAfter: number | undefined
  let retry: ReturnType<typeof setTimeout> | undefined

  const isThere = () => room.history === 'there'

  async function ask(page: number, before?: number) {
    const sources = await room.line.loadPage(room.chat, page, PAGE, before)
    await Promise.all([loadBodies(sources), learnShapes(sources)])
    return sources
  }

  let latestRound = Promise.resolve()

  /**
   * The newest page, for who has just come. After a broken line also as many older ones as it takes to meet what is there.
   */
  function loadNewest(page?: number) {
    latestRound = load(page)
    return latestRound
  }

  /** Answers whether all that the server has is here now, up to the newest message. */
  async function readNewest() {
    for (let round = loadNewest(); ; round = latestRound) {
      await round
      if (round === latestRound) return isThere() && gapAfter === undefined
    }
  }

  /** In groups a withdrawal is a message of its own. Elsewhere it changes one that may be here already. */
  function lastCertain() {
    const held = heldMessages(room.timeline)
    const since = (held.at(-1)?.time ?? 0) - WITHDRAWABLE
    if (room.chat.kind === 'group' || !held.length) return newestId(room.timeline)
    return (held.findLast(({ time }) => time < since) ?? held[0]!).id!
  }

  async function load(page = 1) {
    if (!isKnown(room)) return
    clearTimeout(retry)
    const isLatest = newest.begin()
    if (isThere()) gapAfter ??= lastCertain()
    else room.history = 'loading'
    // The person may do something about it, and an answer that comes late is placed all the same.
    const slow = setTimeout(() => { if (isLatest() && !isThere()) fail() }, PATIENCE)
    try {
      for (let isClosed = false; !isClosed; page++) {
        const known = page === 1 ? newestId(room.timeline) : 0
        const sources = await ask(page)
        const before = room.timeline
        // The line has broken again, and a newer round asks for more. Until that has ended one is glad of this answer too.
        if (!isHere() || (!isLatest() && isThere() && gapAfter === undefined)) return
        const isFirst = !isThere()
        const messages = takeIn(room, sources)
        if (!isFirst && !room.following) room.unseen += messages.filter(message => message.id > gapAfter! && isNews(message) && !holds(before, message.id)).length
        if (room.chat.kind === 'group') room.timeline = forgetMissing(room.timeline, messages, known)
        if (isFirst) {
          beginWith(messages[0])
          room.isComplete = !messages.length
          room.history = 'there'
          if (!isLatest()) gapAfter = messages.at(-1)?.id ?? 0 // up to there the newer round has to go
        }
        if (!isLatest()) return
        if (page === MOST_MISSED_PAGES) beginWith(messages[0])
        isClosed = isFirst || !messages.length || messages[0]!.id <= gapAfter! || page === MOST_MISSED_PAGES
        // Further up, too, an admin may have deleted something meanwhile. The rest comes anew when the reader goes there.
        if (isClosed && room.following && room.chat.kind === 'group') beginWith(messages[0])
      }
      gapAfter = undefined
    } catch (error) {
      if (!isHere() || !isLatest()) return
      if (isThere()) retry = setTimeout(loadNewest, RETRY, page)
      else fail(error)
    } finally {
      clearTimeout(slow)
    }
  }

  function fail(error?: unknown) {
    room.failure = reasonOf(error, '服务器没有响应，请稍后再试')
    room.history = 'failed'
  }

  /** What is older goes: it may not reach up to this message. It comes back when the reader looks for it. */
  function beginWith(oldest?: Message) {
    const timeline = oldest ? withoutOlder(room.timeline, oldest.id) : room.timeline
    if (timeline === room.timeline) return
    older.cancel()
    room.timeline = timeline
    room.isComplete = false
  }

  /** Answers whether all is here now that was written since this message. In a busy group that may be many pages. */
  async function readSince(id: number) {
    if (!await readNewest()) return false
    for (let pages = 0; id && !room.isComplete && (heldMessages(room.timeline)[0]?.id ?? 0) > id && pages < MOST_MISSED_PAGES; pages++) {
      await loadOlder()
      if (room.missesOlder || !isHere()) return false
    }
    return true
  }

  let olderRound: Promise<void> | undefined
  const loadOlder = () => olderRound ??= bringOlder().finally(() => { olderRound = undefined })

  async function bringOlder() {
    if (room.history === 'failed') return loadNewest()
    if (!isThere() || room.isComplete) return
    const isWanted = older.begin()
    const held = heldMessages(room.timeline)
    const oldest = held[0]?.id ?? Infinity
    room.loadingOlder = true
    room.missesOlder = false
    try {
      // New messages push the pages on, so what is held tells where the next one begins.
      let first: Message | undefined
      for (let page = Math.max(2, Math.floor(held.length / PAGE) + 1), brought = false; !brought && !room.isComplete; page++) {
        const sources = await ask(page, oldest)
        if (!isWanted()) return
        const messages = takeIn(room, sources)
        if (room.chat.kind === 'group') room.timeline = forgetMissing(room.timeline, messages, 0)
        brought = messages.some(({ id }) => id < oldest)
        room.isComplete = !messages.length || messages[0]!.id === first?.id // some servers repeat their last page for ever
        first = messages[0]
      }
    } catch (error) {
      room.missesOlder = isWanted() && !isLoginFailure(error)
    } finally {
      room.loadingOlder = false
    }
  }

  function beginAnew() {
    older.cancel()
    room.timeline = { ...room.timeline, entries: room.timeline.entries.filter(isCopy) }
    room.history = 'loading'
    void loadNewest()
  }

  watch(() => isKnown(room), () => loadNewest(), { immediate: true })
  for (const event of ['socket_open', 'frame_skipped'] as const) useAppEvent(event, () => loadNewest())
  useAppEvent('groupChatHistoryDeleted', ({ groupId, isAllSelected }) => {
    if (isAllSelected && room.chat.kind === 'group' && String(groupId) === String(room.chat.group_id)) beginAnew()
  })
  // Who has deleted all that was here finds what is older.
  watch(() => isThere() && !room.isComplete && room.timeline.entries.every(isCopy), (isBare) => { if (isBare) beginAnew() })
  onScopeDispose(() => clearTimeout(retry))

  watch(() => room.following && room.timeline.entries.length > MOST_HELD, (tooMany) => {
    if (tooMany) beginWith(heldMessages(room.timeline).at(-MOST_HELD / 2) as Message | undefined)
  })

  return { loadNewest, readSince, loadOlder }
}
