import { userStorage } from '@/session/userStorage'

/** By the place in a form: the names of the pictures that the phone keeps until they are uploaded. */
const storedNames = userStorage('form_pictures')
const readAll = () => storedNames.getRecord<Record<string, string[]>>() ?? {}

export const findPendingUploads = (key: string) => readAll()[key] ?? []
export const findAllPendingUploads = () => Object.values(readAll()).flat()

export function keepPendingUploads(key: string, names: readonly string[]) {
  const { [key]: _former, ...others } = readAll()
  storedNames.set(names.length ? { ...others, [key]: names } : others)
}
