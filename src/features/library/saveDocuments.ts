import { getDownload } from '@/api/library'
import type { Id } from '@/api/parameters'
import { saveFile } from '@/platform/files'

/** Builds a file name from the title, without path separators and invisible characters. */
export function buildFileName(title: string, address: string) {
  const extension = /\.(\w+)$/.exec(address.split(/[?#]/, 1)[0]!)?.[1]
  const name = title.replaceAll(/[\p{Cc}\\/:*?"<>|]+/gu, ' ').trim() || '文档'
  return extension ? `${name}.${extension}` : name
}

/** Saves documents to the device. Several of them come as one file. */
export async function saveDocuments(ids: readonly Id[], title: string) {
  const { message = '' } = await getDownload(ids)
  await saveFile(message, buildFileName(title, message))
}
