import { pushFacade } from '@/realtime/push'
import { openNotification } from './announcedChat'

let timer: ReturnType<typeof setTimeout> | undefined
let openingTap: Promise<void> | undefined

/** The app's launch, its return to the foreground and the tap itself call this at about the same time. Only the last call counts. */
export function openTappedNotificationLater(delay = 300) {
  clearTimeout(timer)
  timer = setTimeout(openTappedNotification, delay)
}

/** Opens the chat of the last tapped notification, if the phone still has it. */
function openTappedNotification() {
  openingTap ??= pushFacade.consumePendingNotification()
    .then((tapped) => { if (tapped) openNotification(tapped) })
    .catch(error => console.warn('[Push] 读取通知点击失败', error))
    .finally(() => { openingTap = undefined })
  return openingTap
}
