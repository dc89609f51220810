import { onNetworkChange } from './network'

/**
 * Reloads failed pictures when the network is back. Until then, `ui/base.css` keeps their place empty. Views that show a placeholder
 * have to keep the `<img>` element and wait for its `load` event.
 */
export function retryFailedImages() {
  const markIfFailed = ({ type, target }: Event) => { if (target instanceof HTMLImageElement) target.toggleAttribute('data-missing', type === 'error') }
  for (const type of ['load', 'error']) document.addEventListener(type, markIfFailed, { capture: true })

  onNetworkChange((online) => {
    if (!online) return
    for (const picture of document.querySelectorAll('img[data-missing][src]')) {
      const url = picture.getAttribute('src')!
      picture.removeAttribute('src') // an iPhone doesn't reload an unchanged URL
      picture.setAttribute('src', url)
    }
  })
}
