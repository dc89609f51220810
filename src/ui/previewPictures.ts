import { toast } from '@/platform/feedback'
import { showOverPages } from '@/platform/overPages'

/** Shows pictures over everything else, beginning with the one that was tapped. Its code comes with the first tap. */
export async function previewPictures(pictures: string[], first = 0) {
  const viewer = await import('./PictureViewer.vue').catch(() => undefined)
  if (viewer) showOverPages(viewer.default, { pictures, first })
  else toast('图片没有打开，请检查网络')
}
