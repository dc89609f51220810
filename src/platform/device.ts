import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { version as servedVersion } from '../../package.json'

export interface Device {
  /** `browser` also stands for a phone's browser: it asks for permissions and picks files by itself. */
  platform: 'android' | 'ios' | 'browser'
  brand: string
  model: string
  osVersion: string
}

declare global {
  /** The phone build, or a test, can say which device this is before the app starts. */
  var orvaneDevice: Partial<Device> | undefined
}

/** Whether this runs as an app of its own, and not in a browser. */
export const isInstalledApp = () => Capacitor.isNativePlatform()

export function getDevice(): Device {
  const native = Capacitor.getPlatform()
  return {
    platform: native === 'android' || native === 'ios' ? native : 'browser',
    brand: '',
    model: '',
    osVersion: '',
    ...globalThis.orvaneDevice,
  }
}

/** The version of the installed app; in a browser, of the page that was served. */
export const getInstalledVersion = () => NativeApp.getInfo().then(({ version }) => version, () => servedVersion)

/** The window's measures in px. */
export function getWindowInfo() {
  const frame = document.getElementById('phone') ?? document.documentElement
  const safe = getComputedStyle(document.documentElement)
  return {
    windowWidth: frame.clientWidth,
    windowHeight: frame.clientHeight,
    statusBarHeight: Number.parseFloat(safe.getPropertyValue('--safe-top')) || 0,
  }
}

/** Where the app was opened from, such as "https://app.example.com". */
export const getWebOrigin = () => globalThis.location?.origin ?? ''
