import { storePrivateQuote } from '@/domain/messages/privateQuotes'
import { getDevice } from '@/platform/device'
import { onAppEvent } from '@/platform/events'
import { isAppInForeground, startLifecycle } from '@/platform/lifecycle'
import { onOtherTabChange } from '@/platform/storage'
import { inAppMessageBanner } from '@/realtime/banner/messageBanner'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { pushFacade } from '@/realtime/push'
import { chatSocket } from '@/realtime/socket'
import { syncSocketWithLogin } from '@/realtime/syncSocketWithLogin'
import { hasAppPrivacyConsent, setAppPrivacyConsent } from '@/session/consent'
import { checkLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { syncLoginAcrossTabs } from '@/session/syncLoginAcrossTabs'
import { loadWithRetries } from '@/ui/lazyLoading'
import { handleConsentChange } from './consentChange'
import { setOrRemoveDeviceId } from './deviceId'
import { handleLaunchArguments, readShareCommand } from './links'
import { scheduleNotificationCheck } from './notificationTaps'
import { openChatOrList } from './openChatOrList'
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
  if (!hasAppPrivacyConsent()) setAppPrivacyConsent(true) // every start grants it, so withdrawing it in the settings lasts until the next one
  void loadRemoteConfig()

  syncSocketWithLogin()
  handleStoreActions()
  let syncTimer: ReturnType<typeof setTimeout> | undefined
  onOtherTabChange(() => {
    clearTimeout(syncTimer)
    syncTimer = setTimeout(syncLoginAcrossTabs, 100) // a login changes several entries, one after the other
  })
  inAppMessageBanner.start(openChatOrList)
  onAppEvent('app_privacy_agreement_changed', handleConsentChange)
  onAppEvent('push:notification-click', () => scheduleNotificationCheck(100 /* milliseconds: sooner than usual, because the user has just tapped */))
  for (const event of ['chat_unread', 'socket_open'] as const) {
    onAppEvent(event, () => { if (isAppInForeground.value) void noticeCountRefresher.refreshFromRealtimeHint() })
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
  setOrRemoveDeviceId()
  void chatSocket.onAppShow({ connect: agreed && signedIn })
  if (agreed) chatSocket.bindNetworkStatusListener()
  if (agreed && signedIn) noticeCountRefresher.start()
  if (signedIn) void ensureProfileCompletionGate()
  void pushFacade.onAppShow()
  scheduleNotificationCheck()
  if (getDevice().platform !== 'browser') void loadWithRetries(() => import('./appUpdate')).then(({ scheduleVersionCheck }) => scheduleVersionCheck())
  handleLaunchArguments()
  setTimeout(readShareCommand, 1500) // not at once, because the system tells the user that the app reads the clipboard
}

function hide() {
  noticeCountRefresher.stop()
  chatSocket.onAppHide()
  inAppMessageBanner.onAppHide()
}

/** Keeps the badge on the app's icon, the phone's notifications and the unread counters in step with the store. */
function handleStoreActions() {
  const store = useAppStore()
  const countActions = ['UPDATE_UNREAD_COUNT', 'CLEAR_UNREAD_COUNT', 'CLEAR_NOTICE_UNREAD_COUNT', 'UPDATE_SUPPLY_QUOTE_SNAPSHOT']

  store.$onAction(({ name, after }) => {
    const { token, uid } = store // before the action
    after(() => {
      if (countActions.includes(name)) void pushFacade.syncBadgeCount(store.badgeCount)
      if (name === 'UPDATE_SUPPLY_QUOTE_SNAPSHOT') storePrivateQuote(store.supplyQuoteSnapshot) // snapshots only contain the latest quote
      if (name === 'LOGIN' && isAppInForeground.value && hasAppPrivacyConsent()) noticeCountRefresher.start()
      if (name === 'LOGOUT') {
        noticeCountRefresher.stop()
        void pushFacade.onSessionCleared()
      } else if (token !== store.token || uid !== store.uid) void pushFacade.onLoginChanged()
    })
  }, true) // `true`: for as long as the app runs
}
