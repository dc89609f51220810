import { getDownload } from '@/api/library'
import type { Id } from '@/api/parameters'
import { saveFile } from '@/platform/files'

/** The title becomes a file's name: what would lead into another folder, or can't be seen, doesn't belong there. */
export function nameFile(title: string, address: string) {
  const ending = /\.(\w+)$/.exec(address.split(/[?#]/, 1)[0]!)?.[1]
  const name = title.replaceAll(/[\p{Cc}\\/:*?"<>|]+/gu, ' ').trim() || '文档'
  return ending ? `${name}.${ending}` : name
}

/** Brings documents onto the device, several of them as one file. */
export async function saveDocuments(ids: readonly Id[], title: string) {
  const { message = '' } = await getDownload(ids)
  await saveFile(message, nameFile(title, message))
}
