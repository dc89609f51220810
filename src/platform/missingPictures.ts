import { onNetworkChange } from './network'

/**
 * Asks once more for each picture that hasn't got through, as soon as the line is back. Until then `ui/base.css` keeps its
 * place empty. Who shows something else there leaves the `<img>` where it is, and waits for its `load`.
 */
export function bringMissingPictures() {
  const mark = ({ type, target }: Event) => { if (target instanceof HTMLImageElement) target.toggleAttribute('data-missing', type === 'error') }
  for (const type of ['load', 'error']) document.addEventListener(type, mark, true)

  onNetworkChange((online) => {
    if (!online) return
    for (const picture of document.querySelectorAll('img[data-missing][src]')) {
      const address = picture.getAttribute('src')!
      picture.removeAttribute('src') // an iPhone doesn't try an address that hasn't changed
      picture.setAttribute('src', address)
    }
  })
}
