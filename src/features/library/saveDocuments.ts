import { getDownload } from '@/api/library'
import type { Id } from '@/api/parameters'
import { saveFile } from '@/platform/files'

/** Builds a file name from the title, without characters that file names can't contain. */
export function buildFileName(title: string, url: string) {
  const extension = /\.(\w+)$/.exec(url.split(/[?#]/, 1)[0]!)?.[1]
  const name = title.replaceAll(/[\p{Cc}\\/:*?"<>|]+/gu, ' ').trim() || '文档'
  return extension ? `${name}.${extension}` : name
}

/** Saves documents to the device. Several of them come as one file. */
export async function saveDocuments(ids: readonly Id[], title: string) {
  const { message: url = '' } = await getDownload(ids) // the server sends the URL as the message
  await saveFile(url, buildFileName(title, url))
}
