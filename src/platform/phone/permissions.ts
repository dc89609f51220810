import { Camera } from '@capacitor/camera'
import { AndroidSettings, IOSSettings, NativeSettings } from 'capacitor-native-settings'
import type { PermissionsPlugin } from '../permissions'

type Listener = (event: { permissions: string[] }) => void

const listeners = { asked: new Set<Listener>(), answered: new Set<Listener>() }

function callListeners(event: keyof typeof listeners, permissions: string[]) {
  for (const listener of listeners[event]) listener({ permissions })
}

/** Only the camera needs a request by the app. Other plug-ins ask when they are used. */
async function isAllowed(permission: string) {
  if (permission !== 'android.permission.CAMERA') return true
  if ((await Camera.checkPermissions()).camera === 'granted') return true
  callListeners('asked', [permission])
  try {
    return (await Camera.requestPermissions({ permissions: ['camera'] })).camera === 'granted'
  } finally {
    callListeners('answered', [permission])
  }
}

export const permissions: PermissionsPlugin = {
  async request({ permissions: requested }) {
    const denied: string[] = []
    for (const permission of requested) if (!(await isAllowed(permission))) denied.push(permission)
    return { denied }
  },
  async openSettings() {
    await NativeSettings.open({ optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App })
  },
  async addListener(eventName, listener) {
    listeners[eventName].add(listener)
    return { remove: () => listeners[eventName].delete(listener) }
  },
}
