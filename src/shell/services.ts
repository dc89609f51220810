import { reportSeenQuotes } from '@/domain/cards/unreadQuotes'
import { getDevice } from '@/platform/device'
import { onAppEvent } from '@/platform/events'
import { isAppInForeground } from '@/platform/lifecycle'
import { inAppMessageBanner } from '@/realtime/banner/messageBanner'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { chatSocket } from '@/realtime/socket'
import { syncSocketWithLogin } from '@/realtime/syncSocketWithLogin'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { loadWithRetries } from '@/ui/lazyLoading'
import { handleLaunchArguments, readShareCommand } from './links'
import { scheduleNotificationCheck } from './notificationTaps'
import { openChatOrList } from './openChatOrList'

// The long-lived services. `startUp.ts` loads them after the first screen, and tells them what has happened since the
// start.

export { default as MessageBanner } from '@/realtime/banner/MessageBanner.vue'
export { handleConsentChange } from './consentChange'
export { handleLaunchArguments }

export function launch() {
  syncSocketWithLogin()
  inAppMessageBanner.start(openChatOrList)
  // Sooner than usual, because the user has just tapped.
  onAppEvent('push:notification-click', () => scheduleNotificationCheck(100))
  onAppEvent('all_quotes_seen', () => {
    void noticeCountRefresher.markSupplyQuoteRead()
  })
  onAppEvent('socket_open', reportSeenQuotes) // again after a failure
  for (const event of ['chat_unread', 'socket_open'] as const) {
    onAppEvent(event, () => {
      if (isAppInForeground.value) void noticeCountRefresher.refreshFromRealtimeHint()
    })
  }
}

export function show() {
  const agreed = hasAppPrivacyConsent()
  const mayConnect = agreed && useAppStore().isLogin
  inAppMessageBanner.onAppShow()
  void chatSocket.onAppShow({ connect: mayConnect })
  if (agreed) chatSocket.bindNetworkStatusListener()
  if (mayConnect) noticeCountRefresher.start()
  void pushFacade.onAppShow()
  scheduleNotificationCheck()
  if (getDevice().platform !== 'browser')
    void loadWithRetries(() => import('./appUpdate')).then(({ scheduleVersionCheck }) => scheduleVersionCheck())
  handleLaunchArguments()
  setTimeout(readShareCommand, 1500) // not at once, because the system tells the user that the app reads the clipboard
}

export function hide() {
  noticeCountRefresher.stop()
  chatSocket.onAppHide()
  inAppMessageBanner.onAppHide()
}

/** `UPDATE_SUPPLY_QUOTE_SNAPSHOT` isn't one of them: `receiveQuoteSnapshot` corrects the server's count afterwards. */
const countActions = ['UPDATE_UNREAD_COUNT', 'CLEAR_UNREAD_COUNT', 'CLEAR_NOTICE_UNREAD_COUNT']

/**
 * Keeps the badge on the app's icon, the phone's notifications and the unread counters in step with the store. Runs
 * after each of its actions.
 */
export function handleStoreAction(name: string, hasLoginChanged: boolean) {
  const store = useAppStore()
  if (countActions.includes(name)) void pushFacade.syncBadgeCount(store.badgeCount)
  if (name === 'LOGIN' && isAppInForeground.value && hasAppPrivacyConsent()) noticeCountRefresher.start()
  if (name === 'LOGOUT') {
    noticeCountRefresher.stop()
    void pushFacade.onSessionCleared()
  } else if (hasLoginChanged) {
    void pushFacade.onLoginChanged()
    if (name === 'SETUID') void pushFacade.clearAllChatNotifications() // the last user may not have signed out
  }
}
