import { pushFacade } from '@/realtime/push'
import { openChatOfNotification } from './openChatOrList'

let checkTimer: ReturnType<typeof setTimeout> | undefined
let openingTap: Promise<void> | undefined

/**
 * Checks after `delay` milliseconds whether a notification was tapped, and opens its chat. Debounced: the app's launch,
 * its return to the foreground and the tap itself call it at about the same time.
 */
export function scheduleNotificationCheck(delay = 300) {
  clearTimeout(checkTimer)
  checkTimer = setTimeout(openTappedNotification, delay)
}

/** Opens the chat of the last tapped notification, once for each tap. */
function openTappedNotification() {
  openingTap ??= pushFacade
    .consumePendingNotification()
    .then(tapped => {
      if (tapped) openChatOfNotification(tapped)
    })
    .catch(error => console.warn('[Push] 读取通知点击失败', error))
    .finally(() => {
      openingTap = undefined
    })
  return openingTap
}
