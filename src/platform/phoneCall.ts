import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { copyWithToast } from './copyWithToast'
import { getDevice } from './device'
import { showModal, toast } from './feedback'
import { topPage } from './pages'

/** Milliseconds. The phone's dialler, or the system's question before the call, covers the app sooner. */
const DIALLER_TIMEOUT = 2000

/** Dials. On devices that can't, offers to copy the number. */
export function callPhone(phone: string | number | null | undefined) {
  const number = String(phone ?? '').replaceAll(/\s/g, '')
  if (number) void dialOrCopy(number)
  else toast('暂无可用联系电话')
}

async function dialOrCopy(number: string) {
  const page = topPage()
  if (canDial() && (await dial(number))) return
  const { confirm } = await showModal({
    title: '拨号失败',
    content: '未能直接发起拨号，你可以复制号码后手动拨打。',
    confirmText: '复制号码',
    page,
  })
  if (confirm) await copyWithToast(number, '号码已复制')
}

/** Desktop browsers would look for an app that isn't there. */
const canDial = () => getDevice().platform !== 'browser' || /Android|iPhone/.test(navigator.userAgent)

/**
 * Resolves with whether another app has opened. Browsers and Capacitor report no failure, for example on a tablet, but
 * then this app keeps the focus.
 */
function dial(number: string) {
  const opened = new Promise<boolean>(resolve => {
    const start = Date.now()
    const onAppLeft = () => resolve(true)
    window.addEventListener('blur', onAppLeft, { once: true })
    const listeners = Capacitor.isNativePlatform()
      ? [NativeApp.addListener('pause', onAppLeft), NativeApp.addListener('appStateChange', onAppLeft)]
      : []
    setTimeout(() => {
      window.removeEventListener('blur', onAppLeft)
      for (const listener of listeners) void listener.then(({ remove }) => remove())
      const isIphone = /iPhone/.test(navigator.userAgent) // can always dial, but its browser doesn't report that
      const wasSuspended = Date.now() - start > 2 * DIALLER_TIMEOUT // while the dialler was open
      resolve(isIphone || wasSuspended || document.visibilityState === 'hidden')
    }, DIALLER_TIMEOUT)
  })
  location.assign(`tel:${encodeURI(number)}`)
  return opened
}
