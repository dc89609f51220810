import { pushFacade } from '@/realtime/push'
import { openNotification } from './announcedChat'

let timer: ReturnType<typeof setTimeout> | undefined
let following: Promise<void> | undefined

/** Launch, show and the tap itself all come at about the same time; the last one counts. */
export function followNotificationTapLater(delay = 300) {
  clearTimeout(timer)
  timer = setTimeout(followNotificationTap, delay)
}

/** Opens the chat of the notification that was tapped last, if the phone still holds one. */
function followNotificationTap() {
  following ??= pushFacade.consumePendingNotification()
    .then((tapped) => { if (tapped) openNotification(tapped) })
    .catch(error => console.warn('[Push] 读取通知点击失败', error))
    .finally(() => { following = undefined })
  return following
}
