import { computed, onScopeDispose, reactive, ref } from 'vue'

const SECONDS = 60
/** When the next code may be sent, by what it is for: who leaves the page and comes back still waits. */
const ends = new Map<string, number>()

/** The button that sends an SMS code: what it says, and whether it has to wait. */
export function useSmsCountdown(purpose = '') {
  const left = ref(-1)
  const text = ref('获取验证码')
  let timer: ReturnType<typeof setInterval>

  function tick() {
    left.value = Math.ceil((ends.get(purpose)! - Date.now()) / 1000) // a phone that slept has missed ticks
    text.value = left.value < 0 ? '重新获取' : `剩余 ${left.value}s`
    if (left.value < 0) clearInterval(timer)
  }

  /** A code is on its way. */
  function sendCode() {
    ends.set(purpose, Date.now() + SECONDS * 1000)
    count()
  }

  function count() {
    clearInterval(timer)
    timer = setInterval(tick, 1000)
    tick()
  }
  if (ends.get(purpose)! > Date.now()) count()

  onScopeDispose(() => clearInterval(timer))
  return reactive({ text, disabled: computed(() => left.value >= 0), sendCode })
}
