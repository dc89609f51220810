import { storePrivateQuote } from '@/domain/messages/privateQuotes'
import { onAppEvent } from '@/platform/events'
import { isAppInForeground, startLifecycle } from '@/platform/lifecycle'
import { onOtherTabChange } from '@/platform/storage'
import { inAppMessageBanner } from '@/realtime/banner/messageBanner'
import { followLogin } from '@/realtime/followLogin'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { chatSocket } from '@/realtime/socket'
import { hasAppPrivacyConsent, setAppPrivacyConsent } from '@/session/consent'
import { checkLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { syncLoginAcrossTabs } from '@/session/syncLoginAcrossTabs'
import { openAnnouncedChat } from './announcedChat'
import { checkVersionLater } from './appUpdate'
import { handleConsentChange } from './consentChange'
import { updateDeviceId } from './deviceId'
import { handleLaunchArguments, readShareCommand } from './links'
import { openTappedNotificationLater } from './notificationTaps'
import { installPermissionGuard } from './permissionGuard'
import { installPermissionNotice } from './permissionNotice'
import { ensureProfileCompletionGate } from './profileGate'
import { loadRemoteConfig } from './remoteConfig'
import { removeStoredSecrets } from './storedSecrets'

let removePermissionNotice: (() => void) | undefined

/** Connects the long-lived services. Starts and stops them when the app changes between foreground and background. */
export const startUp = () => startLifecycle({ launch, show, hide, exit: () => removePermissionNotice?.(), openLink: handleLaunchArguments })

function launch() {
  removeStoredSecrets()
  removePermissionNotice = installPermissionNotice()
  installPermissionGuard()
  if (!hasAppPrivacyConsent()) setAppPrivacyConsent(true)
  void loadRemoteConfig()

  followLogin()
  followStore()
  let syncTimer: ReturnType<typeof setTimeout> | undefined
  onOtherTabChange(() => {
    clearTimeout(syncTimer)
    syncTimer = setTimeout(syncLoginAcrossTabs, 100) // a login changes several entries
  })
  inAppMessageBanner.start(openAnnouncedChat)
  onAppEvent('app_privacy_agreement_changed', handleConsentChange)
  onAppEvent('push:notification-click', () => openTappedNotificationLater(100))
  for (const hint of ['chat_unread', 'socket_open'] as const) {
    onAppEvent(hint, () => { if (isAppInForeground.value) void noticeCountRefresher.refreshFromRealtimeHint() })
  }
}

function show() {
  const loginChange = syncLoginAcrossTabs()
  if (loginChange) void loginChange.then(resume)
  else resume()
}

function resume() {
  const agreed = hasAppPrivacyConsent()
  const signedIn = checkLogin()
  inAppMessageBanner.onAppShow()
  updateDeviceId()
  void chatSocket.onAppShow({ connect: agreed && signedIn })
  if (agreed) chatSocket.bindNetworkStatusListener()
  if (agreed && signedIn) noticeCountRefresher.start()
  if (signedIn) void ensureProfileCompletionGate()
  void pushFacade.onAppShow()
  openTappedNotificationLater()
  checkVersionLater()
  handleLaunchArguments()
  setTimeout(readShareCommand, 1500) // not at once, because the system tells the user that the app reads the clipboard
}

function hide() {
  noticeCountRefresher.stop()
  chatSocket.onAppHide()
  inAppMessageBanner.onAppHide()
}

/** The badge on the app's icon and the phone's notifications belong to the signed-in user. */
function followStore() {
  const store = useAppStore()
  const counters = ['UPDATE_UNREAD_COUNT', 'CLEAR_UNREAD_COUNT', 'CLEAR_NOTICE_UNREAD_COUNT', 'UPDATE_SUPPLY_QUOTE_SNAPSHOT']

  store.$onAction(({ name, after }) => {
    const { token, uid } = store
    after(() => {
      if (counters.includes(name)) void pushFacade.syncBadgeCount(store.badgeCount)
      if (name === 'UPDATE_SUPPLY_QUOTE_SNAPSHOT') storePrivateQuote(store.supplyQuoteSnapshot)
      if (name === 'LOGIN' && isAppInForeground.value && hasAppPrivacyConsent()) noticeCountRefresher.start()
      if (name === 'LOGOUT') {
        noticeCountRefresher.stop()
        void pushFacade.onSessionCleared()
      } else if (token !== store.token || uid !== store.uid) void pushFacade.onLoginChanged()
    })
  }, true)
}
