import type { ContactTag } from '@/api/contacts'
import type { ProfileTagChoice } from '@/api/profile'
import { createRoutes, refuse, reply } from './routes'
import type { ProfileTag } from './world/people'
import { presetTags } from './world/seed/people'
import { tagCategories } from './world/seed/tags'

export const routes = createRoutes()

const MAX_TAGS = 8
const MAX_OWN = 3
const LONGEST = 12
const COLOR = '#ff6b3a'

const presets: ProfileTag[] = presetTags.map((tag_name, index) => ({ tag_id: index + 1, tag_name, color: COLOR }))

const isOwn = ({ tag_id }: ProfileTag) => tag_id > presets.length
const tagRecord = (tag: ProfileTag) => ({ ...tag, tag_source: isOwn(tag) ? 2 : 1 })

routes.get<ProfileTagChoice>('user/profile/tag/edit', ({ user }) => ({
  max_selected: MAX_TAGS,
  max_custom: MAX_OWN,
  colors: [COLOR],
  selected_tags: user.tags.map(tagRecord),
  categories: [...tagCategories, { category_id: 4, category_name: '自定义标签', scene: 1, first_tags: user.tags.filter(isOwn).map(tagRecord) }],
}))

/** Replaces the selection. Existing tags are sent by id, new ones by name. Tags with the same name share an id. */
routes.post<ContactTag[]>('user/profile/tag/save', ({ world, user, body }) => {
  if (!Array.isArray(body.tags)) refuse('请选择标签')
  const known = [...presets, ...[...world.people.values()].flatMap(({ tags }) => tags)]
  let lastId = Math.max(1000, ...known.map(({ tag_id }) => tag_id))

  function nameTag(sent: unknown, color: unknown) {
    const tag_name = String(sent ?? '').replace(/\s/g, '') || refuse('请输入标签')
    if (tag_name.length > LONGEST) refuse(`标签最多${LONGEST}个字`)
    return known.find(tag => tag.tag_name.toLowerCase() === tag_name.toLowerCase())
      ?? { tag_id: ++lastId, tag_name, color: String(color || COLOR) }
  }

  const chosen = new Map<string, ProfileTag>()
  for (const { tag_id, name, color } of body.tags) {
    const tag = tag_id ? known.find(tag => tag.tag_id === Number(tag_id)) ?? refuse('标签不存在') : nameTag(name, color)
    chosen.set(tag.tag_name.toLowerCase(), tag)
  }
  const tags = [...chosen.values()]
  if (tags.length > MAX_TAGS) refuse(`最多选择${MAX_TAGS}个标签`)
  if (tags.filter(isOwn).length > MAX_OWN) refuse(`最多添加${MAX_OWN}个自定义标签`)
  user.tags = tags
  return reply('保存成功', tags.map(tagRecord))
})
