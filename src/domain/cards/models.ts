import type { Model } from './form'

const plain = (text: unknown) => String(text ?? '').normalize('NFKC').toLowerCase().replaceAll(/\s+/g, '')

/** What people have added comes first. */
export const sortModels = (models: readonly Model[]) => [...models].sort((one, other) => Number(other.isCustom ?? false) - Number(one.isCustom ?? false))

const fold = (name: string) => name.normalize('NFKC').trim().toLowerCase()

/** The model of this name, in whatever case or width it is written. */
export const findModel = (models: readonly Model[], name: string) => name.trim() ? models.find(model => fold(model.name) === fold(name)) : undefined

/** The name itself, then what begins with it, then what contains it. */
export function suggestModels(models: readonly Model[], text: string, most = 20) {
  const wanted = plain(text)
  if (!wanted) return []
  const fits = [(name: string) => name === wanted, (name: string) => name.startsWith(wanted), (name: string) => name.includes(wanted)]
  return [...new Set(fits.flatMap(isSo => models.filter(({ name }) => isSo(plain(name)))))].slice(0, most)
}
