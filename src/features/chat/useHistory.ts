import { onScopeDispose, watch } from 'vue'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { useCurrent } from '@/screen/useCurrent'
import { getErrorMessage, isLoginFailure } from '@/session/errors'
import { isKnown, takeIn } from './room'
import type { Room } from './room'
import type { Message } from './timeline/message'
import { heldMessages, newestId, withoutOlder } from './timeline/timeline'

const PAGE = 20
const PATIENCE = 10_000
const RETRY = 3000
/** Who has missed more than this begins anew with the newest messages. */
const MOST_MISSED_PAGES = 25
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
  const ask = (page: number, before?: number) => withPatience(room.line.loadPage(room.chat, page, PAGE, before))

  async function loadFirst() {
    const isLatest = newest.begin()
    room.history = 'loading'
    try {
      const sources = await ask(1)
      if (!isHere() || isThere()) return
      const messages = takeIn(room, sources)
      beginWith(messages[0]) // what was heard before may not reach up to it
      room.isComplete = !messages.length
      room.history = 'there'
      if (isLatest()) return
      gapAfter = messages.at(-1)?.id ?? 0 // the line has broken since this page was asked for
      void closeGap()
    } catch {
      if (isHere() && isLatest()) room.history = 'failed'
    }
  }

  /** After a broken line: the newest page, and as many older ones as it takes to meet what is there. */
  async function closeGap(page = 1) {
    clearTimeout(retry)
    const isLatest = newest.begin()
    const known = gapAfter ??= newestId(room.timeline)
    try {
      for (let isClosed = false; !isClosed; page++) {
        const sources = await ask(page)
        if (!isHere() || !isLatest()) return
        const messages = takeIn(room, sources)
        if (page === MOST_MISSED_PAGES) beginWith(messages[0])
        isClosed = !messages.length || messages[0]!.id <= known || page === MOST_MISSED_PAGES
      }
      gapAfter = undefined
    } catch {
      if (isHere() && isLatest()) retry = setTimeout(closeGap, RETRY, page)
    }
  }

  function beginWith(oldest?: Message) {
    if (!oldest) return
    room.timeline = withoutOlder(room.timeline, oldest.id)
    room.isComplete = false
  }

  function loadNewest() {
    if (isKnown(room)) void (isThere() ? closeGap() : loadFirst())
  }

  async function loadOlder() {
    if (!isThere() || room.loadingOlder || room.isComplete) return
    const isWanted = older.begin()
    const held = heldMessages(room.timeline)
    const oldest = held[0]?.id ?? Infinity
    room.loadingOlder = true
    try {
      // New messages push the pages on, so what is held tells where the next one begins.
      for (let page = Math.floor(held.length / PAGE) + 1, brought = false; !brought && !room.isComplete; page++) {
        const sources = await ask(page, oldest)
        if (!isWanted()) return
        brought = takeIn(room, sources).some(({ id }) => id < oldest)
        room.isComplete = !sources.length
      }
    } catch (error) {
      if (isWanted() && !isLoginFailure(error)) toast(getErrorMessage(error, '加载失败'))
    } finally {
      room.loadingOlder = false
    }
  }

  watch(() => isKnown(room), loadNewest, { immediate: true })
  useAppEvent('socket_open', loadNewest)
  onScopeDispose(() => clearTimeout(retry))

  watch(() => room.following && room.timeline.length > MOST_HELD, (tooMany) => {
    if (!tooMany) return
    older.cancel()
    beginWith(heldMessages(room.timeline).at(-MOST_HELD / 2))
  })

  return { loadNewest, loadOlder }
}

function withPatience<Answer>(answer: Promise<Answer>) {
  return new Promise<Answer>((resolve, reject) => {
    const timer = setTimeout(reject, PATIENCE, '加载超时，请重试')
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
