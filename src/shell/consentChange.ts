import { isAppInForeground } from '@/platform/lifecycle'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { chatSocket } from '@/realtime/socket'
import { checkLogin } from '@/session/loginState'
import { updateDeviceId } from './deviceId'
import { openTappedNotificationLater } from './notificationTaps'

/** For `app_privacy_agreement_changed`. Services that contact the server by themselves run only with consent. */
export function handleConsentChange({ agreed }: { agreed: boolean }) {
  void pushFacade.onPrivacyChanged(agreed)
  updateDeviceId()
  if (agreed) {
    openTappedNotificationLater()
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
