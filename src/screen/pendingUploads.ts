import { inputStorage } from '@/session/unsentInput'

/**
 * The names of the files that the phone keeps until they are uploaded. The key of an upload field is the page's address
 * with the field's position in the form. The pictures inside a product's description have one key together.
 */
const fileNameStorage = inputStorage('form_pictures')
const loadAllFileNames = () => fileNameStorage.getRecord<Record<string, string[]>>() ?? {}

export const getPendingUploads = (key: string) => loadAllFileNames()[key] ?? []
export const getAllPendingUploads = () => Object.values(loadAllFileNames()).flat()

export function savePendingUploads(key: string, fileNames: readonly string[]) {
  const { [key]: _previous, ...others } = loadAllFileNames()
  fileNameStorage.set(fileNames.length ? { ...others, [key]: fileNames } : others)
}
