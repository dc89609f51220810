import { shallowRef } from 'vue'
import type { Component } from 'vue'

/** How long a good end stays. */
const DONE_DURATION = 2000

interface Status {
  text: string
  done: boolean
  icon?: Component
}

/** What a long step says of itself, over all pages; drawn by the app's frame. */
export const status = shallowRef<Status>()

let ends: ReturnType<typeof setTimeout> | undefined

/**
 * Says over all pages what somebody waits for, and covers them; in the same place it then says that it is done:
 *
 *   const popup = showStatus('正在发起支付', IconCrown)
 *   popup.say('支付确认中')
 *   popup.done('会员开通成功') // goes by itself; meanwhile another page may open below it
 *   popup.close()
 */
export function showStatus(text: string, icon?: Component) {
  let mine: Status | undefined
  function show(next: Status | undefined) {
    if (mine && status.value !== mine) return // a newer one has taken its place
    clearTimeout(ends)
    status.value = mine = next
  }
  show({ text, icon, done: false })
  return {
    say: (words: string) => show({ text: words, icon, done: false }),
    done(words: string) {
      show({ text: words, icon, done: true })
      ends = setTimeout(() => show(undefined), DONE_DURATION)
    },
    close: () => show(undefined),
  }
}
