import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { copyText } from './clipboard'
import { getDevice } from './device'
import { showModal, toast } from './feedback'
import { topPage } from './pages'

/** In milliseconds. A dialler, or the system's question before the call, covers the app sooner. */
const DIALLER_TIMEOUT = 2000

/** Dials. Where the device can't, the person is offered the number to copy. */
export function callPhone(phone: string | number | null | undefined) {
  const number = String(phone ?? '').replaceAll(/\s/g, '')
  if (number) void dialOrCopy(number)
  else toast('暂无可用联系电话')
}

async function dialOrCopy(number: string) {
  const page = topPage()
  if (canDial() && await dial(number)) return
  const { confirm } = await showModal({
    title: '拨号失败',
    content: '未能直接发起拨号，你可以复制号码后手动拨打。',
    confirmText: '复制号码',
    page,
  })
  if (confirm && await copyText(number)) toast('号码已复制', 'success')
}

/** A browser on a desk would only look for a program that isn't there. */
const canDial = () => getDevice().platform !== 'browser' || /Android|iPhone/.test(navigator.userAgent)

/**
 * Answers whether something took the number. Neither browsers nor Capacitor report a failure, on a tablet for example:
 * then the app keeps the focus.
 */
function dial(number: string) {
  const opened = new Promise<boolean>((resolve) => {
    const began = Date.now()
    const yes = () => resolve(true)
    window.addEventListener('blur', yes, { once: true })
    const listeners = Capacitor.isNativePlatform() ? [NativeApp.addListener('pause', yes), NativeApp.addListener('appStateChange', yes)] : []
    setTimeout(() => {
      window.removeEventListener('blur', yes)
      for (const listener of listeners) void listener.then(({ remove }) => remove())
      // An iPhone can always dial, and its browser doesn't tell. Timers that come late have slept behind the dialler.
      resolve(/iPhone/.test(navigator.userAgent) || document.visibilityState === 'hidden' || Date.now() - began > 2 * DIALLER_TIMEOUT)
    }, DIALLER_TIMEOUT)
  })
  location.assign(`tel:${encodeURI(number)}`)
  return opened
}
