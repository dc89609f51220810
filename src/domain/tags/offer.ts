import { findRows, isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'
import { DEFAULT_TAG_COLOR, readTags } from './tag'
import type { ProfileTag } from './tag'

/** Tags that are offered together. */
export interface TagCategory {
  key: string
  name: string
  /** Holds what people made up themselves. */
  isCustom: boolean
  tags: ProfileTag[]
}

/** What there is to choose from, how much of it, and what is chosen already. */
export interface TagOffer {
  categories: TagCategory[]
  selected: ProfileTag[]
  maxCount: number
  maxCustom: number
  color: string
}

/** Replies hold their record at different depths: the first one that has any of the fields is it. */
export function findRecord(reply: unknown, ...fields: string[]): Fields {
  const levels = [reply, ...isRecord(reply) ? [reply.data, isRecord(reply.data) ? reply.data.data : undefined] : []]
  return levels.filter(isRecord).find(level => fields.some(field => field in level)) ?? {}
}

export const DEFAULT_LIMITS = { maxCount: 8, maxCustom: 3 }

export function readProfileOffer(reply: unknown): TagOffer {
  const payload = findRecord(reply, 'max_selected', 'preset_tags', 'categories')
  const maxCount = Math.max(0, readNumber(payload.max_selected)) || DEFAULT_LIMITS.maxCount
  const color = Array.isArray(payload.colors) && payload.colors[0] ? String(payload.colors[0]) : DEFAULT_TAG_COLOR
  const categories = Array.isArray(payload.categories) && payload.categories.length
    ? payload.categories
    : [{ category_name: '预设标签', first_tags: payload.preset_tags }]
  return {
    categories: readCategories(categories, { color }),
    selected: readTags(payload.selected_tags, { color }).slice(0, maxCount),
    maxCount,
    maxCustom: readNumber(payload.max_custom, DEFAULT_LIMITS.maxCustom),
    color,
  }
}

/** `contact` is the contact's own record, with the tags it has. */
export function readContactOffer(list: unknown, contact: Fields): TagOffer {
  const options = { ownSource: 3 }
  return {
    categories: readCategories(findRows(list, 'data') as Fields[], options),
    selected: readTags(contact.tags, options).slice(0, DEFAULT_LIMITS.maxCount),
    ...DEFAULT_LIMITS,
    color: DEFAULT_TAG_COLOR,
  }
}

const readCategories = (categories: Fields[], options: Parameters<typeof readTags>[1]): TagCategory[] =>
  categories.map(({ category_id, category_name, scene, first_tags }, place) => {
    const name = String(category_name || '')
    return {
      key: `${category_id || place}_${name}`,
      name: name || `预设标签${place ? place + 1 : ''}`,
      isCustom: Number(scene) === 1 || name.includes('自定义'),
      tags: readTags(first_tags, options),
    }
  })
