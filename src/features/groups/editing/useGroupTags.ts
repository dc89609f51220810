import { computed, toRefs } from 'vue'
import { createGroupTag, getGroupTagList } from '@/api/groups'
import type { GroupDetail, GroupTag } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { toast } from '@/platform/feedback'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'

const MAX_TAGS = 4
const FULL = `最多添加${MAX_TAGS}个标签`
/** Colour of all tags that users create. */
const COLOR = '#2f80ed'

export interface ChosenTag {
  /** Undefined for an old tag that the server knows only by its name. Such a tag can't be sent. */
  id?: Id
  name: string
}

interface KnownTag extends ChosenTag {
  /** The server offers it to all groups. */
  isDefault?: boolean
}

const readTag = ({ tag_id, tag_name, tag_type }: GroupTag): KnownTag => ({ id: tag_id || undefined, name: tag_name.trim(), isDefault: Number(tag_type) === 1 })

/** Until the tags are loaded, only new ones can be added. */
export const useKnownTags = () => useLoad(async () => ({ data: (await getGroupTagList()).data.map(readTag).filter(({ name }) => name) }), { lazy: true })

/** The tags in a group's record, completed from the loaded ones. */
export function readChosen({ tags = [], tag_ids = [] }: GroupDetail, known: readonly KnownTag[]): ChosenTag[] {
  const recordTags: ChosenTag[] = tags.length ? tags.map(readTag) : tag_ids.map(id => ({ id, name: String(id) }))
  return recordTags.map((tag) => {
    const { id, name } = known.find(({ id }) => tag.id !== undefined && String(id) === String(tag.id)) ?? known.find(({ name }) => name === tag.name) ?? tag
    return { id, name }
  }).filter(({ name }, index, all) => name && all.findIndex(other => other.name === name) === index).slice(0, MAX_TAGS)
}

interface TagFields {
  tags: ChosenTag[]
  /** Text of a new tag. */
  ownTag: string
}

/** The tags in a group's form: the chosen ones, and new ones by the user. */
export function useGroupTags(fields: TagFields, known: ReturnType<typeof useKnownTags>) {
  const offered = computed(() => known.data?.filter(tag => tag.isDefault) ?? [])
  const { tags: chosen, ownTag: typed } = toRefs(fields)

  function toggle({ id, name }: ChosenTag) {
    const others = chosen.value.filter(tag => tag.name !== name)
    if (others.length === MAX_TAGS) toast(FULL)
    else chosen.value = others.length < chosen.value.length ? others : [...others, { id, name }]
  }

  /** Adds the typed tag. Returns whether the form may be sent. */
  const add = useTask(async () => {
    const name = typed.value.trim()
    if (!name) throw new Error('请输入标签内容')
    if (chosen.value.length >= MAX_TAGS) throw new Error(FULL)
    if (chosen.value.some(tag => tag.name === name)) throw new Error('该标签已存在')
    const id = (await createGroupTag({ tag_name: name, color: COLOR })).data?.tag_id
    if (!id) throw new Error('标签创建失败')
    chosen.value = [...chosen.value, { id, name }]
    typed.value = ''
  }, '标签创建失败')

  return { offered, chosen, typed, left: computed(() => MAX_TAGS - chosen.value.length), toggle, add }
}
