import { showOverPages } from '@/platform/overPages'
import { bringPart } from './laterParts'

/** Shows pictures over everything else, beginning with the one that was tapped. Its code comes with the first tap. */
export async function previewPictures(pictures: string[], first = 0) {
  const viewer = await bringPart(() => import('./PictureViewer.vue'))
  if (viewer) showOverPages(viewer.default, { pictures, first })
}
