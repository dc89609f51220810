import { Media } from '@capacitor-community/media'
import { Capacitor } from '@capacitor/core'
import type { AlbumPlugin } from '../album'

const ALBUM = 'Orvane'

export const album: AlbumPlugin = {
  async save({ dataUrl }) {
    try {
      // Passes no name, so the phone names the picture after the time. Android would overwrite another picture with the
      // same name.
      await Media.savePhoto({ path: dataUrl, albumIdentifier: await findAlbum() })
    } catch (error) {
      // `savePicture` recognizes this text.
      throw (error as { code?: string }).code === 'accessDenied' ? new Error('auth deny') : error
    }
  },
}

/** On Android, an album is a folder, and the app has its own. An iPhone has one album for all apps. */
async function findAlbum() {
  if (Capacitor.getPlatform() !== 'android') return undefined
  await Media.createAlbum({ name: ALBUM }).catch(() => {}) // it already exists
  return `${(await Media.getAlbumsPath()).path}/${ALBUM}`
}
