import { isInstalledApp } from '@/platform/device'
import { onAppEvent } from '@/platform/events'
import { whenIdle } from '@/platform/idle'
import { startLifecycle } from '@/platform/lifecycle'
import { onOtherTabChange } from '@/platform/storage'
import { hasAppPrivacyConsent, setAppPrivacyConsent } from '@/session/consent'
import { checkLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { syncLoginAcrossTabs } from '@/session/syncLoginAcrossTabs'
import { loadWithRetries } from '@/ui/lazyLoading'
import { setOrRemoveDeviceId } from './deviceId'
import { installPermissionGuard } from './permissionGuard'
import { installPermissionNotice } from './permissionNotice'
import { ensureProfileCompletionGate } from './profileGate'
import { loadRemoteConfig } from './remoteConfig'

/**
 * The chat's connection, unread counters, notifications and links. The first screen doesn't need them, so their code
 * loads after it. Calls with `services.then` wait for it, and keep their order. An installed app has the code on the
 * phone, and a tapped notification opens at once.
 */
export const services = new Promise<void>(resolve => (isInstalledApp() ? resolve() : whenIdle(resolve))).then(() =>
  loadWithRetries(() => import('./services')),
)

let removePermissionNotice: (() => void) | undefined

/** Starts the app, and tells the services when it changes between foreground and background. */
export const startUp = () =>
  startLifecycle({
    launch,
    show,
    hide: () => void services.then(({ hide }) => hide()),
    exit: () => removePermissionNotice?.(),
    openLink: () => void services.then(({ handleLaunchArguments }) => handleLaunchArguments()),
  })

function launch() {
  removePermissionNotice = installPermissionNotice()
  installPermissionGuard()
  // Every start grants it, so withdrawing it in the settings lasts until the next one.
  if (!hasAppPrivacyConsent()) setAppPrivacyConsent(true)
  void loadRemoteConfig()

  void services.then(({ launch }) => launch())
  reportStoreActions()
  let syncTimer: ReturnType<typeof setTimeout> | undefined
  onOtherTabChange(() => {
    clearTimeout(syncTimer)
    syncTimer = setTimeout(syncLoginAcrossTabs, 100) // a login changes several entries, one after the other
  })
  onAppEvent('app_privacy_agreement_changed', change => {
    setOrRemoveDeviceId()
    void services.then(({ handleConsentChange }) => handleConsentChange(change))
  })
}

function show() {
  const loginChange = syncLoginAcrossTabs()
  if (loginChange) void loginChange.then(resume)
  else resume()
}

function resume() {
  const signedIn = checkLogin()
  setOrRemoveDeviceId()
  if (signedIn) void ensureProfileCompletionGate()
  void services.then(({ show }) => show())
}

function reportStoreActions() {
  const store = useAppStore()
  store.$onAction(({ name, after }) => {
    const { token, uid } = store // before the action
    after(() => {
      const hasLoginChanged = token !== store.token || uid !== store.uid
      void services.then(({ handleStoreAction }) => handleStoreAction(name, hasLoginChanged))
    })
  }, true) // `true`: for as long as the app runs
}
