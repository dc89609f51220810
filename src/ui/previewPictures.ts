import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/loading/index.css'
import 'vant/es/image/index.css'
import 'vant/es/swipe/index.css'
import 'vant/es/swipe-item/index.css'
import 'vant/es/image-preview/index.css'
import './previewPictures.css'
import { showImagePreview } from 'vant/es/image-preview'
import { ref, watch } from 'vue'
import { closeOnBack, pages } from '@/platform/pages'

/** Shows pictures over everything else, beginning with the one that was tapped. */
export function previewPictures(pictures: string[], first = 0) {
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
  const stop = watch([open, pages], () => {
    viewer.close()
    stop()
  })
}
