/*
 * Serves the tag editor of a profile: one route returns the limits and choices, the other replaces
 * the user's whole selection. Both answer with tags passed through `tagRecord`, which tells
 * presets from custom tags by id alone. Each save gathers the known tags anew from the presets and
 * the tags of all users, so a custom tag can be found by id only while some user has it.
 */
import type { ContactTag } from '@/api/contacts'
import type { ProfileTagChoice } from '@/api/profile'
import { createRoutes, refuse, reply } from './routes'
import type { ProfileTag } from './world/people'
import { presetTags } from './world/seed/people'
import { tagCategories } from './world/seed/tags'

export const routes = createRoutes()

const MAX_TAGS = 8
const MAX_CUSTOM_TAGS = 3
const MAX_TAG_LENGTH = 12
const COLOR = '#ff6b3a'

/**
 * Ids are positions in `presetTags` plus 1, so reordering that list changes the meaning of ids
 * that users already have. `isCustom` needs the presets to fill 1 to `presets.length` without
 * gaps.
 */
const presets: ProfileTag[] = presetTags.map((tag_name, index) => ({ tag_id: index + 1, tag_name, color: COLOR }))

const isCustom = ({ tag_id }: ProfileTag) => tag_id > presets.length
const tagRecord = (tag: ProfileTag) => ({ ...tag, tag_source: isCustom(tag) ? 2 : 1 })

routes.get<ProfileTagChoice>('user/profile/tag/edit', ({ user }) => ({
  max_selected: MAX_TAGS,
  max_custom: MAX_CUSTOM_TAGS,
  colors: [COLOR],
  selected_tags: user.tags.map(tagRecord),
  // `scene` 1 stands for the user's own tags.
  categories: [
    ...tagCategories,
    { category_id: 4, category_name: '自定义标签', scene: 1, first_tags: user.tags.filter(isCustom).map(tagRecord) },
  ],
}))

/** Replaces the selection. Existing tags are sent by id, new ones by name. Tags with the same name share an id. */
routes.post<ContactTag[]>('user/profile/tag/save', ({ world, user, body }) => {
  if (!Array.isArray(body.tags)) refuse('请选择标签')
  const knownTags = [...presets, ...[...world.people.values()].flatMap(({ tags }) => tags)]
  // New custom tags get ids above 1000, far from those of the presets.
  let lastId = Math.max(1000, ...knownTags.map(({ tag_id }) => tag_id))

  function findOrCreateTag(submittedName: unknown, color: unknown) {
    // Inner whitespace goes too, so "A B" and "AB" are the same tag.
    const tag_name = String(submittedName ?? '').replace(/\s/g, '') || refuse('请输入标签')
    if (tag_name.length > MAX_TAG_LENGTH) refuse(`标签最多${MAX_TAG_LENGTH}个字`)
    return (
      knownTags.find(tag => tag.tag_name.toLowerCase() === tag_name.toLowerCase()) ?? {
        tag_id: ++lastId,
        tag_name,
        color: String(color || COLOR),
      }
    )
  }

  const selectedTags = new Map<string, ProfileTag>()
  for (const { tag_id, name, color } of body.tags) {
    const tag = tag_id
      ? (knownTags.find(tag => tag.tag_id === Number(tag_id)) ?? refuse('标签不存在'))
      : findOrCreateTag(name, color)
    // Keyed by name, so duplicates are merged before the limits are checked, and the last one
    // wins. Sending "Foo" and "foo" as new tags creates ids 1001 and 1002, of which only 1002 is
    // kept.
    selectedTags.set(tag.tag_name.toLowerCase(), tag)
  }
  const tags = [...selectedTags.values()]
  // Both limits are checked before `user.tags` is assigned, so a refused request leaves the old
  // selection in place.
  if (tags.length > MAX_TAGS) refuse(`最多选择${MAX_TAGS}个标签`)
  if (tags.filter(isCustom).length > MAX_CUSTOM_TAGS) refuse(`最多添加${MAX_CUSTOM_TAGS}个自定义标签`)
  user.tags = tags
  return reply('保存成功', tags.map(tagRecord))
})
