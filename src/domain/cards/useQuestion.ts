import { computed, ref } from 'vue'
import { isCleared } from '@/platform/pages'

/** For a sheet that is a question: whoever opens it waits for the answer. Closing it answers nothing; that isn't possible while something is on its way from there. */
export function useQuestion<Answer>(isBusy = () => false) {
  const open = ref(false)
  let tell: (answer?: Answer) => void = () => {}

  function answer(given?: Answer) {
    open.value = false
    tell(given)
  }

  return {
    shown: computed({ get: () => open.value, set: (now) => { if (!now && (isCleared() || !isBusy())) answer() } }),
    answer,
    ask() {
      open.value = true
      return new Promise<Answer | undefined>((resolve) => { tell = resolve })
    },
  }
}
