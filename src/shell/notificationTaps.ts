import { pushFacade } from '@/realtime/push'
import { openNotification } from './announcedChat'

let timer: ReturnType<typeof setTimeout> | undefined
let openingTap: Promise<void> | undefined

/** Launch, show and the tap itself come at about the same time. Only the last one counts. */
export function followNotificationTapLater(delay = 300) {
  clearTimeout(timer)
  timer = setTimeout(followNotificationTap, delay)
}

/** Opens the chat of the last tapped notification, if the phone still has it. */
function followNotificationTap() {
  openingTap ??= pushFacade.consumePendingNotification()
    .then((tapped) => { if (tapped) openNotification(tapped) })
    .catch(error => console.warn('[Push] 读取通知点击失败', error))
    .finally(() => { openingTap = undefined })
  return openingTap
}
