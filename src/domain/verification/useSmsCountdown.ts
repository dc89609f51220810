import { computed, reactive } from 'vue'
import { useClock } from '@/ui/useClock'

/** In milliseconds. */
const RESEND_DELAY = 60_000

/**
 * When the next code may be sent to each number, for any purpose, as on the server. Two clocks are used and the earlier
 * end counts: the user may change the system time, and `performance.now()` may stop while the phone sleeps.
 */
const ends = reactive(new Map<string, { time: number, tick: number }>())

/** Text and state of a button that sends an SMS code. */
export function useSmsCountdown(phone: () => string) {
  const clock = useClock()
  const left = computed(() => {
    const end = ends.get(phone())
    return end === undefined ? undefined : Math.ceil(Math.min(end.time - clock.value, end.tick - performance.now()) / 1000)
  })
  const disabled = computed(() => left.value !== undefined && left.value >= 0)

  return reactive({
    disabled,
    text: computed(() => {
      if (left.value === undefined) return '获取验证码'
      return disabled.value ? `剩余 ${left.value}s` : '重新获取'
    }),
    /** Call this when a code was sent to this number. */
    /** Starts the countdown for this number. Call it after the code was sent. */
    sendCode: (to: string) => { ends.set(to, { time: clock.value + RESEND_DELAY, tick: performance.now() + RESEND_DELAY }) },
  })
}
