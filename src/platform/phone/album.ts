import { Media } from '@capacitor-community/media'
import { Capacitor } from '@capacitor/core'
import type { AlbumPlugin } from '../album'

const ALBUM = 'Orvane'

export const album: AlbumPlugin = {
  async save({ dataUrl }) {
    try {
      // The phone names it by the time: Android would write over another picture of the same name.
      await Media.savePhoto({ path: dataUrl, albumIdentifier: await findAlbum() })
    } catch (error) {
      throw (error as { code?: string }).code === 'accessDenied' ? new Error('auth deny') : error
    }
  },
}

/** Android puts pictures into albums of their own, which are folders; an iPhone has one for all. */
async function findAlbum() {
  if (Capacitor.getPlatform() !== 'android') return undefined
  await Media.createAlbum({ name: ALBUM }).catch(() => {}) // it is there already
  return `${(await Media.getAlbumsPath()).path}/${ALBUM}`
}
