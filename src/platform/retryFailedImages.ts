import { onNetworkChange } from './network'

/** Milliseconds from a failure until the picture is loaded again. After the last one, it waits for the network. */
const RETRY_DELAYS = [3000, 15_000]

/**
 * Reloads failed pictures after some seconds, and when the network is back. Until then, `ui/base.css` keeps their place
 * empty. Views that show a placeholder have to keep the `<img>` element and wait for its `load` event.
 */
export function retryFailedImages() {
  /** By URL: retries so far. The same missing picture may be on the page many times. */
  const retryCounts = new Map<string, number>()
  const waitingUrls = new Set<string>()

  function reload(url?: string) {
    for (const picture of document.querySelectorAll('img[data-missing][src]')) {
      const pictureUrl = picture.getAttribute('src')!
      if (url !== undefined && url !== pictureUrl) continue
      picture.removeAttribute('src') // an iPhone doesn't reload an unchanged URL
      picture.setAttribute('src', pictureUrl)
    }
  }

  function retryLater(url: string) {
    const retryCount = retryCounts.get(url) ?? 0
    if (waitingUrls.has(url) || retryCount === RETRY_DELAYS.length) return
    waitingUrls.add(url)
    setTimeout(() => {
      waitingUrls.delete(url)
      retryCounts.set(url, retryCount + 1)
      reload(url)
    }, RETRY_DELAYS[retryCount])
  }

  const onResult = ({ type, target }: Event) => {
    if (!(target instanceof HTMLImageElement)) return
    const hasFailed = type === 'error'
    target.toggleAttribute('data-missing', hasFailed)
    const url = target.getAttribute('src')
    if (hasFailed && url) retryLater(url)
  }
  for (const type of ['load', 'error']) document.addEventListener(type, onResult, { capture: true })

  onNetworkChange(online => {
    if (!online) return
    retryCounts.clear()
    reload()
  })
}
