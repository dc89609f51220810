import { computed, ref } from 'vue'
import { isClosingWithPage } from '@/platform/pages'

/**
 * For a sheet that asks the user something. `ask` opens it and returns a promise of the choice. `resolve` closes the
 * sheet with a choice. When the user closes it, the promise resolves to undefined. While `isBusy` returns true, the
 * user can't close the sheet, except together with its page.
 */
export function usePromptSheet<Choice>(isBusy = () => false) {
  const open = ref(false)
  let resolvePromise: (choice?: Choice) => void = () => {}

  function resolve(choice?: Choice) {
    open.value = false
    resolvePromise(choice)
  }

  return {
    shown: computed({
      get: () => open.value,
      set: isOpen => {
        if (!isOpen && (isClosingWithPage() || !isBusy())) resolve()
      },
    }),
    resolve,
    ask() {
      open.value = true
      return new Promise<Choice | undefined>(resolveChoice => {
        resolvePromise = resolveChoice
      })
    },
  }
}
