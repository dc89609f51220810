/*
 * Opens Vant's image preview inside `#phone` and ties it to the app's pages. The ref `open` links
 * both: closing the viewer clears it, and Back reaches the viewer through `closeOnBack`.
 */
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/loading/index.css'
import 'vant/es/image/index.css'
import 'vant/es/swipe/index.css'
import 'vant/es/swipe-item/index.css'
import 'vant/es/image-preview/index.css'
import './pictureViewer.css'
import { showImagePreview } from 'vant/es/image-preview'
import { ref, watch } from 'vue'
import { closeOnBack, pages } from '@/platform/pages'

/** Lies over all pages until it is tapped, Back is pressed or another page opens. */
export function openPictureViewer(pictures: string[], first: number) {
  const open = ref(true)
  const viewer = showImagePreview({
    images: pictures,
    startPosition: first,
    showIndex: pictures.length > 1,
    teleport: '#phone',
    closeOnPopstate: false,
    onClose: () => { open.value = false },
  })!
  closeOnBack(open, () => viewer.close())
  // Fires once, for a closed viewer or a changed page stack, then stops so that later page changes
  // do nothing here.
  const stop = watch([open, pages], () => {
    viewer.close()
    stop()
  })
}
