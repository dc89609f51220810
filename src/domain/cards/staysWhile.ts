import { computed } from 'vue'
import type { Ref } from 'vue'
import { showModal } from '@/platform/feedback'
import { isCleared } from '@/platform/pages'

/**
 * For a sheet that people can't close while something is on its way from it: what comes of that is told there.
 * Where they have typed something they are asked first: a finger beside the sheet is enough to close it.
 */
export function staysWhile(isBusy: () => unknown, open: Ref<boolean>, hasTyped = () => false) {
  let isAsking = false

  async function close() {
    if (isBusy() || isAsking) return
    if (hasTyped()) {
      isAsking = true
      const { confirm } = await showModal({ content: '关闭后，填写的内容不会保留', cancelText: '继续填写', confirmText: '不保留', danger: true })
      isAsking = false
      if (!confirm || isBusy()) return
    }
    open.value = false
  }

  return computed({
    get: () => open.value,
    set: (now) => {
      if (now || isCleared()) open.value = now
      else void close()
    },
  })
}
