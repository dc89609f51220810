import { getVersionLatest } from '@/api/version'
import { getDevice, getInstalledVersion } from '@/platform/device'
import { showModal, toast } from '@/platform/feedback'
import { openExternal } from '@/platform/openExternal'
import { topPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { SPLASH_PATH } from './profileGate'
import { getVersionUpdateDecision, shouldShowUpdatePrompt } from './versionRule'

interface AppUpdate {
  version: string
  /** The app can't be used without this update. */
  forced: boolean
  url: string
}

/**
 * Resolves with the newer version, if there is one. In a browser, the page is always up to date. Builds for an app
 * store's review offer no updates.
 */
export async function findUpdate(): Promise<AppUpdate | undefined> {
  const { platform } = getDevice()
  if (platform === 'browser' || !shouldShowUpdatePrompt()) return undefined
  const installed = await getInstalledVersion()
  const { data } = await getVersionLatest(platform === 'android' ? 1 : 2)
  const { version, url = '' } = data?.data ?? {} // this reply has a second `data` within its own
  if (!version) return undefined
  const { needUpdate, isForceUpdate } = getVersionUpdateDecision(installed, version)
  return needUpdate ? { version, forced: isForceUpdate, url } : undefined
}

/** Resolves with whether the user accepts. A forced update can't be closed, not even with Back. */
export async function offerUpdate(update: AppUpdate): Promise<boolean> {
  const { version, forced, url } = update
  const { confirm } = await showModal({
    title: '版本更新',
    content: `发现新版本 ${version}，${forced ? '请立即更新以继续使用' : '是否立即更新？'}`,
    confirmText: '立即更新',
    cancelText: '稍后再说',
    showCancel: !forced,
    page: null, // stays open when the page changes
  })
  if (!confirm) return forced && offerUpdate(update) // asks again until the user accepts
  openDownload(url)
  return true
}

/**
 * iPhones install apps only from the App Store. An `http:` URL becomes `https:`, because others could replace the
 * package on its way.
 */
function openDownload(url: string) {
  const downloadUrl = getDevice().platform === 'ios' ? (import.meta.env.VITE_APP_STORE_URL ?? '') : url
  if (!openExternal(downloadUrl.replace(/^http:/i, 'https:'))) toast('下载地址不存在')
}

/** The day on which the user has postponed an update. They are asked again on the next day. */
const POSTPONED_ON_KEY = 'APP_UPDATE_PROMPT_DATE'
const today = () => new Date().toDateString()

let checkTimer: ReturnType<typeof setTimeout> | undefined
let isChecking = false

/**
 * Checks for an update some seconds after the app has come to the foreground, and later if the splash screen is open.
 */
export function scheduleVersionCheck() {
  const isSplashOpen = () => topPage()?.path === SPLASH_PATH
  const delay = isSplashOpen() ? 8000 : 3000
  clearTimeout(checkTimer)
  checkTimer = setTimeout(() => {
    if (isSplashOpen()) checkTimer = setTimeout(checkVersion, 5000)
    else void checkVersion()
  }, delay)
}

async function checkVersion() {
  if (isChecking) return
  isChecking = true
  try {
    const update = await findUpdate()
    if (!update || (!update.forced && storage.get(POSTPONED_ON_KEY) === today())) return
    if (!(await offerUpdate(update))) storage.set(POSTPONED_ON_KEY, today())
  } catch {
    // The app checks again when it next comes to the foreground.
  } finally {
    isChecking = false
  }
}
