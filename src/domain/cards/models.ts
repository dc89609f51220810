import type { Model } from './form'

const normalizeForSearch = (text: string) => text.normalize('NFKC').toLowerCase().replaceAll(/\s+/g, '')

/** Puts models that users have added first. */
export const sortModels = (models: readonly Model[]) =>
  [...models].sort((one, other) => Number(other.isCustom ?? false) - Number(one.isCustom ?? false))

const normalizeName = (name: string) => name.normalize('NFKC').trim().toLowerCase()

/** Finds a model by name. Case and full-width letters don't matter. */
export const findModel = (models: readonly Model[], name: string) =>
  name.trim() ? models.find(model => normalizeName(model.name) === normalizeName(name)) : undefined

/** Exact matches first, then names that begin with the text, then names that contain it. */
export function suggestModels(models: readonly Model[], text: string, limit = 20) {
  const query = normalizeForSearch(text)
  if (!query) return []
  const matchers = [
    (name: string) => name === query,
    (name: string) => name.startsWith(query),
    (name: string) => name.includes(query),
  ]
  const matchingModels = matchers.flatMap(matches => models.filter(({ name }) => matches(normalizeForSearch(name))))
  return [...new Set(matchingModels)].slice(0, limit)
}
