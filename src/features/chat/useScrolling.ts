import { computed, nextTick, onMounted, onScopeDispose, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { isCopy } from '@/domain/messages/message'
import type { Entry } from '@/domain/messages/message'
import { watchScrolling } from '@/platform/scrolling'
import type { Room } from './room'
import { createHistoryGate } from './timeline/historyGate'
import { keepShown, showEnd, showNewer, showOlder } from './timeline/rowWindow'
import { isNews, newestId, withoutWithdrawn } from './timeline/timeline'

type ElementRef = Readonly<Ref<HTMLElement | null>>

/** In px. Who is this near to the end follows it. */
const NEAR_END = 80
/** In px. So much is in the page before the reader comes to it, and so far out of sight rows leave it. */
const AHEAD = 700
const FAR = 1000
/** In px: what comes at a time. Of low rows these are some, of cards one: each is work for a slow phone. */
const STEP = 400

/**
 * Decides which rows are in the page, and keeps the one that is being read where it is.
 *
 * The list scrolls from its end upwards: its position is 0 there, and negative above. So whatever comes or goes above
 * moves nothing, and neither do the keyboard and the bars around the list. `list` holds one element for each shown row;
 * below it lies as much `space` as the rows took that have left the page there.
 *
 * All that changes its length happens within a frame. Between two frames the phone scrolls on by itself, and it would
 * take what has come above in the meantime for a part of the way: the reader would be thrown up by as much.
 */
export function useScrolling(room: Room, scroller: ElementRef, list: ElementRef, loadOlder: () => void) {
  const newest = computed(() => withoutWithdrawn(room.timeline.entries))
  /** What the list knows of: it hears of changes in the next frame. */
  const rows = shallowRef(newest.value)
  const shown = shallowRef<readonly Entry[]>(showEnd(rows.value))
  const heights = new Map<string, number>()
  const space = computed(() => rows.value
    .slice(rows.value.lastIndexOf(shown.value.at(-1)!) + 1)
    .reduce((sum, { key }) => sum + (heights.get(key) ?? 0), 0))

  const gate = createHistoryGate()
  let frame = 0
  let isBehind = false
  let mustLook = false
  let needsOlder = false
  let step = 1
  /** Then it stays there by itself. To ask the page instead would make it lay everything out once more. */
  let isAtEnd = false
  /** Since the last look at it the list may be anywhere. */
  let isMoving = false
  /** At the last look. Who has been called to the end since then isn't there yet, and goes there from anywhere. */
  let wasNearEnd = false
  /** The first row in sight. It is known by its lower end: the time above it may go. */
  let read: { key: string, bottom: number } | undefined
  /** So much lower than it should it stands, in px: the list moves by whole ones, and what is left over must not add up. */
  let rest = 0

  /** The page gets other rows. */
  function show(next: readonly Entry[]) {
    measure(next)
    shown.value = next
    void nextTick(settle)
  }

  const boxOf = (place: number) => list.value!.children[place]!.getBoundingClientRect()

  /** How many rows at the one end of the page are far out of sight. */
  function countFar(placeFromEnd: (count: number) => number) {
    const { top, bottom } = scroller.value!.getBoundingClientRect()
    let count = 0
    while (count < shown.value.length - 1) {
      const box = boxOf(placeFromEnd(count))
      if (box.bottom > top - FAR && box.top < bottom + FAR) break
      count += 1
    }
    return count
  }

  /** Looks at as few rows as it can: the first one in sight, and those that leave the page below. */
  function measure(next: readonly Entry[]) {
    read = undefined
    if (room.following) return
    const { top } = scroller.value!.getBoundingClientRect()
    for (let from = 0, to = shown.value.length; from < to;) {
      const place = Math.floor((from + to) / 2)
      const { bottom } = boxOf(place)
      if (bottom > top) {
        read = { key: shown.value[place]!.key, bottom: bottom - rest }
        to = place
      } else from = place + 1
    }
    const last = next.at(-1)?.key
    for (let place = shown.value.length - 1; place >= 0 && shown.value[place]!.key !== last; place--) {
      heights.set(shown.value[place]!.key, boxOf(place).height)
    }
  }

  function settle() {
    if (!scroller.value) return
    const place = shown.value.findIndex(({ key }) => key === read?.key)
    const moved = place < 0 ? 0 : list.value!.children[place]!.getBoundingClientRect().bottom - read!.bottom
    rest = moved
    if (Math.abs(moved) >= 0.5) {
      const { scrollTop } = scroller.value
      scroller.value.scrollTop += moved
      rest -= scroller.value.scrollTop - scrollTop
      if (Math.abs(rest) >= 1) rest = 0 // the list has come to its start or end
    }
    if (room.following && !isAtEnd) scroller.value.scrollTop = 0
    planLook()
  }

  /** One step a frame is enough: each is work for a slow phone. */
  function plan() {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      if (!scroller.value) return
      if (isBehind) catchUp()
      else look()
    })
  }

  function planLook() {
    mustLook = true
    plan()
  }

  const isNearEnd = () => shown.value.at(-1) === rows.value.at(-1) && -scroller.value!.scrollTop - space.value <= NEAR_END

  function catchUp() {
    isBehind = false
    // Who has just begun to scroll up isn't thrown back by what comes.
    if (room.following && wasNearEnd && !isAtEnd && !isNearEnd()) {
      const last = newestId({ entries: rows.value })
      room.following = false
      room.unseen += newest.value.filter(entry => entry.id! > last && isNews(entry)).length
    }
    const isOneMore = [0, -1].some(end => newest.value.at(end) !== rows.value.at(end))
    if (newest.value[0] !== rows.value[0]) gate.reopen()
    rows.value = newest.value
    const kept = keepShown(rows.value, shown.value, room.following)
    const next = needsOlder && !room.following ? showOlder(rows.value, kept, step, 0) : kept
    if (next.length !== shown.value.length || next.some((entry, place) => entry !== shown.value[place])) show(next)
    else if (room.following && !isAtEnd) settle()
    else if (mustLook || isOneMore) look() // in a busy group most of what changes is out of the page
  }

  /** Finds out where the reader is, and what has to be there soon. */
  function look() {
    mustLook = false
    const { scrollTop, scrollHeight, clientHeight } = scroller.value!
    isAtEnd = scrollTop === 0 && !isMoving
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
    if (needsOlder && !reachesStart) show(showOlder(rows.value, shown.value, step, countFar(count => shown.value.length - 1 - count)))
    else if (below <= AHEAD && !reachesEnd) show(showNewer(rows.value, shown.value, step, countFar(count => count)))
  }

  watch([newest, () => room.following], () => {
    isBehind = true
    const last = newest.value.at(-1)
    // What somebody sends is there at once: they aren't scrolling.
    if (isAtEnd && last && last !== rows.value.at(-1) && isCopy(last)) catchUp()
    else plan()
  })

  onMounted(() => {
    planLook()
    onScopeDispose(watchScrolling(scroller.value!, () => {
      isMoving = false
      planLook()
    }, () => {
      isMoving = true
      isAtEnd = false
    }))
  })

  return {
    shown,
    space,
    /** What stands above the first shown row, in or out of the page. */
    previous: computed(() => rows.value[rows.value.indexOf(shown.value[0]!) - 1]),
    follow: () => { room.following = true },
  }
}
