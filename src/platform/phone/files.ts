import { FileTransfer } from '@capacitor/file-transfer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import type { FilesPlugin } from '../files'

/** A file goes into the app's cache first; from there the person says where it should be. */
export const files: FilesPlugin = {
  async save({ url, name }) {
    const { uri } = await Filesystem.getUri({ directory: Directory.Cache, path: name.replaceAll(/[\\/:*?"<>|]/g, '_') })
    if (url.startsWith('data:')) await Filesystem.writeFile({ path: uri, data: url })
    else await FileTransfer.downloadFile({ url, path: uri })
    await Share.share({ title: name, files: [uri] })
  },
}
