import { getPlugin } from './plugins'

export interface FilesPlugin {
  /** Downloads a file and asks the user where to keep it, or with which app to open it. */
  save: (file: { url: string; name: string }) => Promise<void>
}

/** Saves a file. On a phone, the user chooses where; a browser puts it into its downloads. */
export async function saveFile(url: string, name: string) {
  const files = getPlugin('orvappFiles')
  if (files) return files.save({ url, name })
  const response = await fetch(url)
  if (!response.ok) throw new Error('文件下载失败，请重试')
  download(await response.blob(), name)
}

/** Puts a file into a browser's downloads. */
export function download(content: Blob, name: string) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000) // slow browsers read the file later
}
