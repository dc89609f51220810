import { userStorage } from '@/session/userStorage'

/** By the place in a form: the names of the pictures that the phone keeps until they are uploaded. */
const kept = userStorage('form_pictures')
const all = () => kept.getRecord<Record<string, string[]>>() ?? {}

export const findPendingUploads = (place: string) => all()[place] ?? []
export const findAllPendingUploads = () => Object.values(all()).flat()

export function keepPendingUploads(place: string, names: readonly string[]) {
  const { [place]: _former, ...others } = all()
  kept.set(names.length ? { ...others, [place]: names } : others)
}
