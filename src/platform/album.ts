import { showLoading, showModal, toast } from './feedback'
import { toDataUrl } from './dataUrl'
import { download } from './files'
import { openAppSettings } from './permissions'
import { topPage } from './pages'
import type { Page } from './pages'
import { getPlugin } from './plugins'

export interface AlbumPlugin {
  /** Fails with "auth deny" when the user refuses access to the album. */
  save: (picture: { dataUrl: string; name: string }) => Promise<void>
}

/** Saves a picture to the phone's album, or to a browser's downloads. Shows the result in a toast. */
export async function savePicture(picture: File) {
  const page = topPage() // the question about the permission belongs to it
  const hideLoading = showLoading('保存中...')
  try {
    const album = getPlugin('orvappAlbum')
    if (album) await album.save({ dataUrl: await toDataUrl(picture), name: picture.name })
    else download(picture, picture.name)
    hideLoading()
    toast('保存成功', 'success')
    return true
  } catch (error) {
    hideLoading()
    const isRefused = /auth deny/i.test(String((error as Error)?.message))
    if (isRefused) await offerSettings(page)
    else toast('保存失败')
    return false
  }
}

async function offerSettings(page?: Page) {
  const { confirm } = await showModal({
    title: '提示',
    content: '需要您授权保存图片到相册',
    confirmText: '去设置',
    page,
  })
  if (confirm) await openAppSettings()
}
