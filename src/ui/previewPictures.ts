import { showOverPages } from '@/platform/showOverPages'
import { loadOnTap } from './lazyLoading'

/** Shows pictures over all pages, beginning with the tapped one. The code loads with the first tap. */
export async function previewPictures(pictures: string[], startIndex = 0) {
  const viewer = await loadOnTap(() => import('./PictureViewer.vue'))
  if (viewer) showOverPages(viewer.default, { pictures, startIndex })
}
