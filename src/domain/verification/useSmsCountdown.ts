import { computed, reactive } from 'vue'
import { useClock } from '@/ui/useClock'

/** In ms. */
const PAUSE = 60_000

/**
 * When the next code may go to each number, whatever it is for: the server counts so, too. By two clocks, and the first
 * that is there counts: somebody may set one of them back, and the other may stand still while the phone sleeps.
 */
const ends = reactive(new Map<string, { time: number, tick: number }>())

/** The button that sends an SMS code: what it says, and whether it has to wait. */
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
    /** One is on its way to this number. */
    sendCode: (to: string) => { ends.set(to, { time: clock.value + PAUSE, tick: performance.now() + PAUSE }) },
  })
}
