import { computed, toRefs } from 'vue'
import { createGroupTag, getGroupTagList } from '@/api/groups'
import type { GroupDetail, GroupTag } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { toast } from '@/platform/feedback'
import { toHalfWidth } from '@/platform/handleImeComposition'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'

const MAX_TAGS = 4
const TOO_MANY_TAGS_TEXT = `最多添加${MAX_TAGS}个标签`
/** Colour of all tags that users create. */
const COLOR = '#2f80ed'

export interface ChosenTag {
  /** Undefined for an old tag that the server knows only by its name. Such a tag can't be sent. */
  id?: Id
  name: string
}

interface ListedTag extends ChosenTag {
  /** The server offers it to all groups. */
  isDefault?: boolean
}

const readTag = ({ tag_id, tag_name, tag_type }: GroupTag): ListedTag => ({
  id: tag_id || undefined,
  name: tag_name.trim(),
  isDefault: Number(tag_type) === 1,
})

/** All tags of the server. Until they are loaded, the user can only add new ones. */
export const useTagList = () =>
  useLoad(async () => ({ data: (await getGroupTagList()).data.map(readTag).filter(({ name }) => name) }), {
    lazy: true,
  })

/**
 * Reads the tags of a group's record. The record may contain only their names or only their ids; the rest comes from
 * the list.
 */
export function readChosenTags({ tags = [], tag_ids = [] }: GroupDetail, tagList: readonly ListedTag[]): ChosenTag[] {
  // The id is shown if the list doesn't have the tag.
  const recordTags: ChosenTag[] = tags.length ? tags.map(readTag) : tag_ids.map(id => ({ id, name: String(id) }))
  const completedTags = recordTags.map(tag => {
    const tagWithSameId = tagList.find(({ id }) => tag.id !== undefined && String(id) === String(tag.id))
    const tagWithSameName = tagList.find(({ name }) => name === tag.name)
    const { id, name } = tagWithSameId ?? tagWithSameName ?? tag
    return { id, name }
  })
  const isFirstOfName = ({ name }: ChosenTag, index: number) =>
    completedTags.findIndex(other => other.name === name) === index
  return completedTags.filter((tag, index) => tag.name && isFirstOfName(tag, index)).slice(0, MAX_TAGS)
}

/** The part of the form's fields that is about tags. */
interface TagFields {
  tags: ChosenTag[]
  /** Typed text of a new tag. */
  ownTag: string
}

/** The tags in a group's form. The user chooses default tags, and adds new ones. */
export function useGroupTags(fields: TagFields, tagList: ReturnType<typeof useTagList>) {
  const defaultTags = computed(() => tagList.data?.filter(tag => tag.isDefault) ?? [])
  const { tags: chosenTags, ownTag: newTagName } = toRefs(fields)

  function toggle({ id, name }: ChosenTag) {
    const otherTags = chosenTags.value.filter(tag => tag.name !== name)
    const wasChosen = otherTags.length < chosenTags.value.length
    if (wasChosen) chosenTags.value = otherTags
    else if (otherTags.length === MAX_TAGS) toast(TOO_MANY_TAGS_TEXT)
    else chosenTags.value = [...otherTags, { id, name }]
  }

  /** Adds the typed tag. `add.run()` returns false if that fails. */
  const add = useTask(async () => {
    const name = toHalfWidth(newTagName.value).trim()
    if (!name) throw new Error('请输入标签内容')
    if (chosenTags.value.length >= MAX_TAGS) throw new Error(TOO_MANY_TAGS_TEXT)
    if (chosenTags.value.some(tag => tag.name === name)) throw new Error('该标签已存在')
    const id = (await createGroupTag({ tag_name: name, color: COLOR })).data?.tag_id
    if (!id) throw new Error('标签创建失败')
    chosenTags.value = [...chosenTags.value, { id, name }]
    newTagName.value = ''
  }, '标签创建失败')

  return {
    defaultTags,
    chosenTags,
    newTagName,
    remainingCount: computed(() => MAX_TAGS - chosenTags.value.length),
    toggle,
    add,
  }
}
