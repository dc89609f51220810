import { userStorage } from '@/session/userStorage'

/**
 * By the address of a page and the upload field's position in its form: the names of the files that the phone keeps until they are
 * uploaded.
 */
const fileNameStorage = userStorage('form_pictures')
const loadAllFileNames = () => fileNameStorage.getRecord<Record<string, string[]>>() ?? {}

export const getPendingUploads = (key: string) => loadAllFileNames()[key] ?? []
export const getAllPendingUploads = () => Object.values(loadAllFileNames()).flat()

export function savePendingUploads(key: string, fileNames: readonly string[]) {
  const { [key]: _previous, ...others } = loadAllFileNames()
  fileNameStorage.set(fileNames.length ? { ...others, [key]: fileNames } : others)
}
