import { isAppInForeground } from '@/platform/lifecycle'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { chatSocket } from '@/realtime/socket'
import { checkLogin } from '@/session/loginState'
import { scheduleNotificationCheck } from './notificationTaps'

/**
 * Runs when the user accepts the privacy policy or withdraws the consent. Services that contact the server by
 * themselves run only with consent.
 */
export function handleConsentChange({ agreed }: { agreed: boolean }) {
  void pushFacade.onPrivacyChanged(agreed)
  if (agreed) {
    scheduleNotificationCheck()
    chatSocket.bindNetworkStatusListener()
    if (!checkLogin()) return
    void chatSocket.connect()
    if (isAppInForeground.value) noticeCountRefresher.start()
  } else {
    noticeCountRefresher.stop()
    chatSocket.unbindNetworkStatusListener()
    chatSocket.close()
  }
}
