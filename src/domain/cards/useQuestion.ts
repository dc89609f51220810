import { computed, ref } from 'vue'
import { isCleared } from '@/platform/pages'

/**
 * Makes a sheet a question: `ask` opens it and resolves with the answer, or undefined when it is closed. It can't be
 * closed while busy.
 */
export function useQuestion<Answer>(isBusy = () => false) {
  const open = ref(false)
  let resolveAnswer: (answer?: Answer) => void = () => {}

  function answer(value?: Answer) {
    open.value = false
    resolveAnswer(value)
  }

  return {
    shown: computed({ get: () => open.value, set: (now) => { if (!now && (isCleared() || !isBusy())) answer() } }),
    answer,
    ask() {
      open.value = true
      return new Promise<Answer | undefined>((resolve) => { resolveAnswer = resolve })
    },
  }
}
