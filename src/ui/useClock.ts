import { computed, effectScope, hasInjectionContext, inject, onScopeDispose, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { isAppInForeground } from '@/platform/lifecycle'
import { pageKey } from '@/platform/pages'
import { getServerTime } from '@/platform/serverTime'

const now = ref(getServerTime())
let runningClocks = 0
let timer: ReturnType<typeof setInterval> | undefined

/** Updates `now` every second. Returns a function that stops this. All clocks share one timer. */
function startTicking() {
  const tick = () => {
    now.value = getServerTime()
  }
  tick()
  if (++runningClocks === 1) timer = setInterval(tick, 1000)
  return () => {
    if (--runningClocks === 0) clearInterval(timer)
  }
}

/** A clock that runs while `visible` is true. */
function createClock(visible: Readonly<Ref<boolean>>) {
  watch(
    visible,
    (isVisible, _, onCleanup) => {
      if (isVisible) onCleanup(startTicking())
    },
    { immediate: true, flush: 'sync' },
  )
  return computed<number>(lastTime => (visible.value ? now.value : (lastTime ?? getServerTime())))
}

interface SharedClock {
  time: Readonly<Ref<number>>
  /** The number of views that use the clock. The last one stops it. */
  users: number
  stop: () => void
}

function startSharedClock(visible: Readonly<Ref<boolean>>): SharedClock {
  const scope = effectScope(true) // detached: the clock outlives the component that starts it
  return { time: scope.run(() => createClock(visible))!, users: 0, stop: () => scope.stop() }
}

/** One clock for each page, by the page's `visible`. */
const clocks = new WeakMap<Readonly<Ref<boolean>>, SharedClock>()

/**
 * The server's time in milliseconds, updated every second. All views of a page share one clock. It stops while the page
 * is covered.
 */
export function useClock(): Readonly<Ref<number>> {
  const page = hasInjectionContext() ? inject(pageKey, undefined) : undefined
  const visible = page?.visible ?? isAppInForeground
  const clock = clocks.get(visible) ?? startSharedClock(visible)
  clocks.set(visible, clock)
  clock.users += 1
  onScopeDispose(() => {
    if (--clock.users) return
    clock.stop()
    clocks.delete(visible)
  })
  return clock.time
}

interface TimeLeft {
  isOver: boolean
  days: number
  hours: number
  minutes: number
  seconds: number
}

/** Splits milliseconds into whole seconds, minutes, hours and days. All are 0 if the time is over. */
export function splitTime(milliseconds: number): TimeLeft {
  const seconds = Math.max(0, Math.ceil(milliseconds / 1000))
  return {
    isOver: seconds === 0,
    days: Math.floor(seconds / 86_400),
    hours: Math.floor(seconds / 3600) % 24,
    minutes: Math.floor(seconds / 60) % 60,
    seconds: seconds % 60,
  }
}

/**
 * Counts down to a time in milliseconds. Without a time, nothing is left. `onEnd` runs once at that time, or when the
 * page is visible again.
 */
export function useCountdown(until: () => number | undefined, onEnd?: () => void) {
  const clock = useClock()
  const timeLeft = computed(() => splitTime((until() ?? 0) - clock.value))
  watch(
    () => timeLeft.value.isOver,
    isOver => {
      if (isOver) onEnd?.()
    },
  )
  return timeLeft
}
