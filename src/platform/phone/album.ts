import { Media } from '@capacitor-community/media'
import { Capacitor } from '@capacitor/core'
import type { AlbumPlugin } from '../album'

const ALBUM = 'Orvane'

export const album: AlbumPlugin = {
  async save({ dataUrl, name }) {
    try {
      await Media.savePhoto({ path: dataUrl, fileName: name.replace(/\.\w+$/, ''), albumIdentifier: await findAlbum() })
    } catch (error) {
      throw (error as { code?: string }).code === 'accessDenied' ? new Error('auth deny') : error
    }
  },
}

/** Android puts pictures into albums of their own; an iPhone has one for all. */
async function findAlbum() {
  if (Capacitor.getPlatform() !== 'android') return undefined
  const find = async () => (await Media.getAlbums()).albums.find(({ name }) => name === ALBUM)?.identifier
  const known = await find()
  if (known) return known
  await Media.createAlbum({ name: ALBUM })
  return find()
}
