import { computed, onScopeDispose, reactive, ref } from 'vue'

const SECONDS = 60

/** The button that sends an SMS code: what it says, and whether it has to wait. */
export function useSmsCountdown() {
  const left = ref(-1)
  const text = ref('获取验证码')
  let end = 0
  let timer: ReturnType<typeof setInterval>

  function tick() {
    left.value = Math.ceil((end - Date.now()) / 1000) // a phone that slept has missed ticks
    text.value = left.value < 0 ? '重新获取' : `剩余 ${left.value}s`
    if (left.value < 0) clearInterval(timer)
  }

  /** A code is on its way. */
  function sendCode() {
    clearInterval(timer)
    end = Date.now() + SECONDS * 1000
    timer = setInterval(tick, 1000)
    tick()
  }

  onScopeDispose(() => clearInterval(timer))
  return reactive({ text, disabled: computed(() => left.value >= 0), sendCode })
}
