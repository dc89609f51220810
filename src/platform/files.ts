import { getPlugin } from './plugins'

export interface FilesPlugin {
  /** Takes the address of a file, and offers where to keep it or with what to open it. */
  save: (file: { url: string, name: string }) => Promise<void>
}

/** Brings a file onto the device: a phone asks what to do with it, a browser puts it among the downloads. */
export async function saveFile(url: string, name: string) {
  const files = getPlugin('orvappFiles')
  if (files) return files.save({ url, name })
  const answer = await fetch(url)
  if (!answer.ok) throw new Error('文件下载失败，请重试')
  download(await answer.blob(), name)
}

/** Puts something among a browser's downloads. */
export function download(content: Blob, name: string) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000) // a slow browser reads it a moment later
}
