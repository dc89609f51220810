import { FileTransfer } from '@capacitor/file-transfer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import type { FilesPlugin } from '../files'

/** Saves the file to the app's cache first. Then the user chooses where to keep it. */
export const files: FilesPlugin = {
  async save({ url, name }) {
    const { uri } = await Filesystem.getUri({ directory: Directory.Cache, path: name.replaceAll(/[\\/:*?"<>|]/g, '_') })
    try {
      if (url.startsWith('data:')) await Filesystem.writeFile({ path: uri, data: url })
      else await FileTransfer.downloadFile({ url, path: uri })
    } catch (error) {
      console.warn('[files] the download failed', error)
      throw new Error('文件下载失败，请重试')
    }
    await Share.share({ title: name, dialogTitle: '保存或打开', files: [uri] }).catch(error => {
      if (!/cancel/i.test(String(error))) throw error // closing the choice isn't a failure
    })
  },
}
