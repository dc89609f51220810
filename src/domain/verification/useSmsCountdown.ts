import { computed, reactive } from 'vue'
import { useClock } from '@/ui/useClock'

/** In milliseconds. */
const RESEND_DELAY = 60_000

/**
 * When the next code can be sent, by phone number. Each time is kept on two clocks, and the earlier one counts: the
 * user may change the system time, and `performance.now()` may stop while the phone sleeps. As on the server, the delay
 * is the same for all purposes of a code.
 */
const resendTimes = reactive(new Map<string, { clockTime: number; monotonicTime: number }>())

/** Text and state of a button that sends an SMS code. */
export function useSmsCountdown(phone: () => string) {
  const clock = useClock()
  const secondsLeft = computed(() => {
    const end = resendTimes.get(phone())
    if (!end) return undefined
    const timeLeft = Math.min(end.clockTime - clock.value, end.monotonicTime - performance.now())
    return Math.ceil(timeLeft / 1000)
  })
  /** Also during the second after the end, which shows 剩余 0s. */
  const disabled = computed(() => secondsLeft.value !== undefined && secondsLeft.value >= 0)

  return reactive({
    disabled,
    text: computed(() => {
      if (secondsLeft.value === undefined) return '获取验证码'
      return disabled.value ? `剩余 ${secondsLeft.value}s` : '重新获取'
    }),
    /** In spite of its name, only starts the countdown. Call it after a code was sent to this number. */
    sendCode: (recipient: string) => {
      resendTimes.set(recipient, {
        clockTime: clock.value + RESEND_DELAY,
        monotonicTime: performance.now() + RESEND_DELAY,
      })
    },
  })
}
