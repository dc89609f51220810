const userAgent = () => globalThis.navigator?.userAgent ?? ''

/** iPads identify themselves as Macs. */
export const isAppleDevice = () => /iPhone|iPad|iPod/i.test(userAgent()) || (/Macintosh/.test(userAgent()) && navigator.maxTouchPoints > 1)

/** WeChat's browser blocks links to other apps, and downloads. */
export const isWithinWechat = () => /MicroMessenger/i.test(userAgent())

/**
 * Milliseconds after the start in which each event counts as a sign that the app has opened. After a touch, the user may have
 * left for another reason, so less time counts.
 */
const signs = {
  visibilitychange: { within: 5000, afterTouch: 1000 },
  blur: { within: 2000, afterTouch: 800 },
  pagehide: { within: 3000, afterTouch: 3000 },
}

/**
 * Tries to open the installed app from a browser, by a link with the app's own scheme. No browser tells whether the app is
 * installed, so this resolves with whether the user has left the page.
 */
export function openInstalledApp(link: string) {
  const isApple = isAppleDevice()
  const start = Date.now()
  const watching = new AbortController()
  const { signal } = watching
  const timers: ReturnType<typeof setTimeout>[] = []
  let touched = false
  let frame: HTMLIFrameElement | undefined

  return new Promise<boolean>((resolve) => {
    function end(left: boolean) {
      watching.abort()
      timers.forEach(clearTimeout)
      frame?.remove()
      resolve(left)
    }

    for (const [event, { within, afterTouch }] of Object.entries(signs)) {
      window.addEventListener(event, () => {
        if (event === 'visibilitychange' && document.visibilityState !== 'hidden') return
        if (isApple || Date.now() - start < (touched ? afterTouch : within)) end(true)
      }, { signal })
    }
    timers.push(setTimeout(() => end(document.visibilityState === 'hidden'), isApple ? 2000 : 3500))
    if (isApple) return location.assign(link)

    for (const touch of ['click', 'touchstart']) window.addEventListener(touch, () => { touched = true }, { signal, capture: true, passive: true })
    frame = document.createElement('iframe')
    frame.style.cssText = 'position: absolute; left: -9999px; width: 1px; height: 1px; border: 0'
    frame.src = link
    document.body.append(frame)
    timers.push(setTimeout(() => location.assign(link), 800))
  })
}

/** Opens a download in this window. Browsers would block a new one, so long after the tap, and they block downloads over `http:`. */
export function goToDownload(address: string) {
  if (!/^https?:/i.test(address)) return false
  location.assign(address.replace(/^http:/i, 'https:'))
  return true
}
