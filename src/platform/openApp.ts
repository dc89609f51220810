const userAgent = () => globalThis.navigator?.userAgent ?? ''

/** Its phones, and its tablets, which say that they are computers. */
export const isAppleDevice = () => /iPhone|iPad|iPod/i.test(userAgent()) || (/Macintosh/.test(userAgent()) && navigator.maxTouchPoints > 1)

/** Inside WeChat neither links of other apps nor downloads work. */
export const isWithinWechat = () => /MicroMessenger/i.test(userAgent())

/** In ms after the start. Whoever touches the page meanwhile may also leave it for another reason, so less time counts. */
const signs = {
  visibilitychange: { within: 5000, afterTouch: 1000 },
  blur: { within: 2000, afterTouch: 800 },
  pagehide: { within: 3000, afterTouch: 3000 },
}

/**
 * Tries to open the installed app from a browser, with a link of the app's own scheme. No browser tells whether there was
 * an app; the answer is whether the page was left for something else.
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

/** Leaves the page for a download. A new window would be taken for an advertisement, so long after the tap. Browsers block downloads over `http:`. */
export function goToDownload(address: string) {
  if (!/^https?:/i.test(address)) return false
  location.assign(address.replace(/^http:/i, 'https:'))
  return true
}
