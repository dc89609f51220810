import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { version as servedVersion } from '../../package.json'

export interface Device {
  /** `browser` includes the browser of a phone, which asks for permissions and picks files by itself. */
  platform: 'android' | 'ios' | 'browser'
  brand: string
  model: string
  osVersion: string
}

declare global {
  /** The phone build, or a test, can set this before the app starts. */
  var orvaneDevice: Partial<Device> | undefined
}

/** Whether this is an installed app, and not a page in a browser. */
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
export const getInstalledVersion = () =>
  NativeApp.getInfo().then(
    ({ version }) => version,
    () => servedVersion,
  )

/** In pixels. */
export function getWindowInfo() {
  const appElement = document.getElementById('phone') ?? document.documentElement // narrower than a computer's window
  const rootStyle = getComputedStyle(document.documentElement)
  return {
    windowWidth: appElement.clientWidth,
    windowHeight: appElement.clientHeight,
    statusBarHeight: Number.parseFloat(rootStyle.getPropertyValue('--safe-top')) || 0,
  }
}

/** The origin of the page, such as "https://app.example.com". */
export const getWebOrigin = () => globalThis.location?.origin ?? ''
