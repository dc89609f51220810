import { computed, nextTick, onMounted, onScopeDispose, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { isCopy } from '@/domain/messages/message'
import type { Entry } from '@/domain/messages/message'
import { watchScrolling } from '@/platform/scrolling'
import type { Room } from './room'
import { createHistoryGate } from './timeline/historyGate'
import { keepShown, showEnd, showNewer, showOlder } from './timeline/rowWindow'
import { countsAsUnread, newestId, withoutWithdrawn } from './timeline/timeline'

type ElementRef = Readonly<Ref<HTMLElement | null>>

/** Pixels. This near to the end, the list stays at its end when messages arrive. */
const NEAR_END = 80
/** Pixels from the visible part: within `AHEAD`, rows are rendered; beyond `FAR`, they are removed. */
const AHEAD = 700
const FAR = 1000
/** Pixels that are added in one step: several low rows, or one card. More would take too long on a slow phone. */
const STEP = 400

/**
 * Decides which rows are in the DOM, and keeps the scroll position.
 *
 * The list is anchored at its end: `scrollTop` is 0 there, and negative above. So rows that are added or removed above
 * move nothing, and neither do the keyboard and the bars around the list. `list` has one element for each rendered row.
 * Below it, `space` replaces the height of the removed rows.
 *
 * Every change of the list's length happens in an animation frame. Between two frames the phone scrolls on its own, and
 * would count added rows as a part of the distance: the list would jump up by their height.
 */
export function useScrolling(room: Room, scroller: ElementRef, list: ElementRef, loadOlder: () => void) {
  const newest = computed(() => withoutWithdrawn(room.timeline.entries))
  /** The rows that the list has handled. It takes changes in the next frame. */
  const rows = shallowRef(newest.value)
  const shown = shallowRef<readonly Entry[]>(showEnd(rows.value))
  const heights = new Map<string, number>()
  const space = computed(() => rows.value
    .slice(rows.value.lastIndexOf(shown.value.at(-1)!) + 1)
    .reduce((sum, { key }) => sum + (heights.get(key) ?? 0), 0))

  const gate = createHistoryGate()
  let frame = 0
  let hasChanges = false
  let needsUpdate = false
  let needsOlder = false
  let step = 1
  /** The browser keeps the list there. Cached, because reading `scrollTop` forces a layout. */
  let isAtEnd = false
  /** The list has scrolled since the last `updateRows`. */
  let isScrolling = false
  /** At the last `updateRows`. After a jump to the end, the list may still be on its way there. */
  let wasNearEnd = false
  /** The first visible row, located by its bottom edge: the time above it may disappear. */
  let anchor: { key: string, bottom: number } | undefined
  /** Pixels left over, because `scrollTop` is rounded to whole ones. Without it, the error would add up. */
  let roundingError = 0

  function renderRows(next: readonly Entry[]) {
    measure(next)
    shown.value = next
    void nextTick(restoreAnchor)
  }

  const getRowBox = (index: number) => list.value!.children[index]!.getBoundingClientRect()

  /** Number of rows at one end of the DOM that are far outside of the visible part. */
  function countFar(toIndex: (count: number) => number) {
    const { top, bottom } = scroller.value!.getBoundingClientRect()
    let count = 0
    while (count < shown.value.length - 1) {
      const box = getRowBox(toIndex(count))
      if (box.bottom > top - FAR && box.top < bottom + FAR) break
      count += 1
    }
    return count
  }

  /** Measures as few rows as possible: the first visible one, and those that are removed below. */
  function measure(next: readonly Entry[]) {
    anchor = undefined
    if (room.following) return
    const { top } = scroller.value!.getBoundingClientRect()
    for (let from = 0, to = shown.value.length; from < to;) {
      const index = Math.floor((from + to) / 2)
      const { bottom } = getRowBox(index)
      if (bottom > top) {
        anchor = { key: shown.value[index]!.key, bottom: bottom - roundingError }
        to = index
      } else from = index + 1
    }
    const last = next.at(-1)?.key
    for (let index = shown.value.length - 1; index >= 0 && shown.value[index]!.key !== last; index--) {
      heights.set(shown.value[index]!.key, getRowBox(index).height)
    }
  }

  function restoreAnchor() {
    if (!scroller.value) return
    const index = shown.value.findIndex(({ key }) => key === anchor?.key)
    const moved = index < 0 ? 0 : list.value!.children[index]!.getBoundingClientRect().bottom - anchor!.bottom
    roundingError = moved
    if (Math.abs(moved) >= 0.5) {
      const { scrollTop } = scroller.value
      scroller.value.scrollTop += moved
      roundingError -= scroller.value.scrollTop - scrollTop
      if (Math.abs(roundingError) >= 1) roundingError = 0 // the list has reached its start or end
    }
    if (room.following && !isAtEnd) scroller.value.scrollTop = 0
    scheduleUpdate()
  }

  /** Handles one step in each frame. */
  function scheduleFrame() {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      if (!scroller.value) return
      if (hasChanges) applyChanges()
      else updateRows()
    })
  }

  function scheduleUpdate() {
    needsUpdate = true
    scheduleFrame()
  }

  const isNearEnd = () => shown.value.at(-1) === rows.value.at(-1) && -scroller.value!.scrollTop - space.value <= NEAR_END

  function applyChanges() {
    hasChanges = false
    // A new message doesn't scroll a reader back who has just begun to scroll up.
    if (room.following && wasNearEnd && !isAtEnd && !isNearEnd()) {
      const last = newestId({ entries: rows.value })
      room.following = false
      room.unseen += newest.value.filter(entry => entry.id! > last && countsAsUnread(entry)).length
    }
    const hasEndChanged = [0, -1].some(end => newest.value.at(end) !== rows.value.at(end))
    if (newest.value[0] !== rows.value[0]) gate.reopen()
    rows.value = newest.value
    const kept = keepShown(rows.value, shown.value, room.following)
    const next = needsOlder && !room.following ? showOlder(rows.value, kept, step, 0) : kept
    if (next.length !== shown.value.length || next.some((entry, index) => entry !== shown.value[index])) renderRows(next)
    else if (room.following && !isAtEnd) restoreAnchor()
    else if (needsUpdate || hasEndChanged) updateRows() // in a busy group most changes concern rows outside of the DOM
  }

  /** Reads the scroll position, and renders or loads the rows that are needed next. */
  function updateRows() {
    needsUpdate = false
    const { scrollTop, scrollHeight, clientHeight } = scroller.value!
    isAtEnd = scrollTop === 0 && !isScrolling
    const above = scrollHeight - clientHeight + scrollTop
    const below = -scrollTop - space.value
    const reachesEnd = shown.value.at(-1) === rows.value.at(-1)
    room.following = wasNearEnd = isNearEnd()
    if (room.following) {
      room.unseen = 0
      heights.clear()
    }
    needsOlder = above <= AHEAD
    step = Math.max(1, Math.min(5, Math.floor(STEP * shown.value.length / (scrollHeight - space.value))))
    const reachesStart = shown.value[0] === rows.value[0]
    if (reachesStart && gate.approach(above, room.history === 'loading' || room.loadingOlder)) loadOlder()
    if (needsOlder && !reachesStart) renderRows(showOlder(rows.value, shown.value, step, countFar(count => shown.value.length - 1 - count)))
    else if (below <= AHEAD && !reachesEnd) renderRows(showNewer(rows.value, shown.value, step, countFar(count => count)))
  }

  watch([newest, () => room.following], () => {
    hasChanges = true
    const last = newest.value.at(-1)
    // Shows the user's own message without waiting for a frame: they aren't scrolling.
    if (isAtEnd && last && last !== rows.value.at(-1) && isCopy(last)) applyChanges()
    else scheduleFrame()
  })

  onMounted(() => {
    scheduleUpdate()
    onScopeDispose(watchScrolling(scroller.value!, () => {
      isScrolling = false
      scheduleUpdate()
    }, () => {
      isScrolling = true
      isAtEnd = false
    }))
  })

  return {
    shown,
    space,
    /** The message before the first rendered one. */
    previous: computed(() => rows.value[rows.value.indexOf(shown.value[0]!) - 1]),
    follow: () => { room.following = true },
  }
}
