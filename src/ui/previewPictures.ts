import { toast } from '@/platform/feedback'

/** Shows pictures over everything else, beginning with the one that was tapped. Its code comes with the first tap. */
export async function previewPictures(pictures: string[], first = 0) {
  const viewer = await import('./pictureViewer').catch(() => undefined)
  if (viewer) viewer.openPictureViewer(pictures, first)
  else toast('图片没有打开，请检查网络')
}
