const userAgent = () => globalThis.navigator?.userAgent ?? ''

/** iPads identify themselves as Macs. */
export const isAppleDevice = () =>
  /iPhone|iPad|iPod/i.test(userAgent()) || (/Macintosh/.test(userAgent()) && navigator.maxTouchPoints > 1)

/** WeChat's browser blocks links to other apps, and downloads. */
export const isWithinWechat = () => /MicroMessenger/i.test(userAgent())

/**
 * Events that show that the user has left the page for the app, if they happen soon enough: the limits are milliseconds
 * after the start. After a touch, the user may have left for another reason, so the limit is lower.
 */
const leaveEvents = {
  visibilitychange: { maxDelay: 5000, maxDelayAfterTouch: 1000 },
  blur: { maxDelay: 2000, maxDelayAfterTouch: 800 },
  pagehide: { maxDelay: 3000, maxDelayAfterTouch: 3000 },
}

/**
 * Tries to open the installed app from a browser, by a link with the app's own scheme. No browser tells whether the app
 * is installed, so this resolves with whether the user has left the page.
 */
export function openInstalledApp(link: string) {
  const isApple = isAppleDevice()
  const start = Date.now()
  const controller = new AbortController()
  const { signal } = controller
  const timers: ReturnType<typeof setTimeout>[] = []
  let wasTouched = false
  let frame: HTMLIFrameElement | undefined

  return new Promise<boolean>(resolve => {
    function finish(hasLeft: boolean) {
      controller.abort()
      timers.forEach(clearTimeout)
      frame?.remove()
      resolve(hasLeft)
    }

    for (const [event, { maxDelay, maxDelayAfterTouch }] of Object.entries(leaveEvents)) {
      window.addEventListener(
        event,
        () => {
          if (event === 'visibilitychange' && document.visibilityState !== 'hidden') return
          // On Apple devices, `giveUpDelay` is the limit.
          const isSoonEnough = isApple || Date.now() - start < (wasTouched ? maxDelayAfterTouch : maxDelay)
          if (isSoonEnough) finish(true)
        },
        { signal },
      )
    }
    const giveUpDelay = isApple ? 2000 : 3500
    timers.push(setTimeout(() => finish(document.visibilityState === 'hidden'), giveUpDelay))
    if (isApple) return location.assign(link)

    for (const touch of ['click', 'touchstart'])
      window.addEventListener(
        touch,
        () => {
          wasTouched = true
        },
        { signal, capture: true, passive: true },
      )
    frame = document.createElement('iframe')
    frame.style.cssText = 'position: absolute; left: -9999px; width: 1px; height: 1px; border: 0'
    frame.src = link
    document.body.append(frame)
    timers.push(setTimeout(() => location.assign(link), 800)) // some browsers ignore the link in the frame
  })
}

/**
 * Opens a download in this window: browsers block a new one if the tap was too long ago. They also block downloads over
 * `http:`.
 */
export function goToDownload(url: string) {
  if (!/^https?:/i.test(url)) return false
  location.assign(url.replace(/^http:/i, 'https:'))
  return true
}
