import type { ContactRecord, OfferedTags } from '@/api/contacts'
import type { ProfileTagChoice } from '@/api/profile'
import { DEFAULT_TAG_COLOR, readTags } from './tag'
import type { ProfileTag } from './tag'

export interface TagCategory {
  key: string
  name: string
  /** Contains the user's own tags. */
  isCustom: boolean
  tags: ProfileTag[]
}

/** Available tags, their limits, and the current selection. */
export interface TagOptions {
  categories: TagCategory[]
  selected: ProfileTag[]
  maxCount: number
  maxCustom: number
  /** For new tags. */
  color: string
}

export const DEFAULT_LIMITS = { maxCount: 8, maxCustom: 3 }

export function readProfileTagOptions({
  max_selected = 0,
  max_custom,
  colors,
  categories,
  preset_tags = [],
  selected_tags,
}: ProfileTagChoice): TagOptions {
  // 0 stands for the default, while `max_custom` 0 allows no custom tags.
  const maxCount = max_selected > 0 ? max_selected : DEFAULT_LIMITS.maxCount
  const color = colors[0] || DEFAULT_TAG_COLOR
  return {
    // Some servers have no categories, only one list of tags.
    categories: readCategories(
      categories.length ? categories : [{ category_name: '预设标签', first_tags: preset_tags }],
      color,
    ),
    selected: readTags(selected_tags, color).slice(0, maxCount),
    maxCount,
    maxCustom: max_custom ?? DEFAULT_LIMITS.maxCustom,
    color,
  }
}

export const readContactTagOptions = (list: readonly OfferedTags[], contact?: ContactRecord): TagOptions => ({
  categories: readCategories(list),
  selected: readTags(contact?.tags ?? []).slice(0, DEFAULT_LIMITS.maxCount),
  ...DEFAULT_LIMITS,
  color: DEFAULT_TAG_COLOR,
})

const readCategories = (categories: readonly OfferedTags[], color?: string): TagCategory[] =>
  categories.map(({ category_id, category_name: name, scene, first_tags }, index) => ({
    key: `${category_id || index}_${name}`,
    name: name || `预设标签${index ? index + 1 : ''}`,
    isCustom: scene === 1 || name.includes('自定义'), // some servers don't send the scene
    tags: readTags(first_tags, color),
  }))
